# Run once the tests are linked: writes a test for each suite, which has a process of its own, since player lists and pools outlive a scene.
execute_process(COMMAND ${TESTS} --gtest_list_tests WORKING_DIRECTORY ${FOLDER} OUTPUT_VARIABLE listed COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "[^\n ]+\\.(\n|  #)" suites "\n${listed}")
set(text "")
foreach(suite ${suites})
  string(REGEX REPLACE "\\..*" "" suite "${suite}")
  string(APPEND text "add_test(${suite} \"${TESTS}\" \"--gtest_filter=${suite}.*\")\n"
    "set_tests_properties(${suite} PROPERTIES WORKING_DIRECTORY \"${FOLDER}\" TIMEOUT 600)\n")
endforeach()
file(WRITE ${OUT} "${text}")
