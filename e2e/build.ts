/** Builds the program before the tests: each start would do it otherwise, several at once. */
export { build as setup } from '#scripts/build.mjs';
