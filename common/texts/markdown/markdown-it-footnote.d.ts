/**
 * Types the footnote plugin as something the parser's `use` accepts.
 */
declare module 'markdown-it-footnote' {
  import type MarkdownIt from 'markdown-it';

  export default function footnote(markdown: MarkdownIt): void;
}
