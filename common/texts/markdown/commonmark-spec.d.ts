/**
 * Types the package's examples, which the tests choose by section and number.
 */
declare module 'commonmark-spec' {
  export const tests: { number: number; section: string; markdown: string; html: string }[];
}
