// Runs before each test file of the `screens` project.
