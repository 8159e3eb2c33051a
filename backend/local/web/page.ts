/*
 * Builds the HTML answers that the backend gives to a browser. page() puts a title and finished
 * markup into one document with its style inside, and toApp() uses it for a page that sends the
 * browser on to a link. Titles are escaped here but content isn't, so callers must escape any text
 * in it that comes from people.
 */
import { type Answer, escapeHtml } from '#backend/local/web/answer.ts';

/** A page that leads back into the app. */
export function toApp(title: string, link: string): Answer {
  // The link stands inside quoted attributes, so it is escaped first; an “&” becomes “&#38;”,
  // which the browser reads back as “&”. It is used twice: the refresh follows it at once, and the
  // visible link remains if the browser doesn't.
  const address = escapeHtml(link);
  return page(
    title,
    `<meta http-equiv="refresh" content="0;url=${address}"><a href="${address}">Open Plenora</a>`,
  );
}

/** In the app's own colours, by the theme of the browser. */
const STYLE = `
  :root { color-scheme: light dark }
  body { margin: 0; padding: 12vh 1rem 2rem; font: 1rem/1.5 system-ui; accent-color: var(--main);
    background: light-dark(oklch(0.956 0.0078 70), oklch(0.178 0.0025 75));
    color: light-dark(oklch(0.25 0.008 60), oklch(0.93 0.004 80));
    --main: light-dark(oklch(0.452 0.077 203), oklch(0.765 0.08 197));
    --edge: light-dark(oklch(0.645 0.009 70), oklch(0.565 0.006 75)) }
  main { max-width: 23rem; margin: auto; padding: 1.75rem 2rem; border-radius: 1rem;
    background: light-dark(oklch(0.998 0.0012 85), oklch(0.218 0.003 75)) }
  h1 { margin: 0 0 .75rem; font-size: 1.25rem; line-height: 1.3 }
  a { color: var(--main) }
  input, button { display: block; box-sizing: border-box; width: 100%; margin: .5rem 0; padding: .5rem .75rem;
    border: 1px solid var(--edge); border-radius: .5rem; background: none; color: inherit; font: inherit }
  button { border-color: var(--main); background: var(--main); font-weight: 600; cursor: pointer;
    color: light-dark(oklch(0.995 0.002 85), oklch(0.2 0.025 205)) }
  :focus-visible { outline: 2px solid var(--main); outline-offset: 2px }
  input:is([type=radio], [type=checkbox]) { display: inline; width: auto; margin: .25rem }
  fieldset { border: 0; padding: 0; margin: 1rem 0 } fieldset label { display: block }
  legend { padding: 0; font-weight: 600 } ul { padding-inline-start: 1.25rem } code { overflow-wrap: anywhere }
`;

/** What a browser shows of the backend. */
export function page(title: string, content: string, status = 200): Answer {
  // Escaped once for both the title and the heading.
  const heading = escapeHtml(title);
  const body = `<!doctype html><html lang="en"><meta charset="utf-8"><title>${heading}</title>
    <meta name="viewport" content="width=device-width">
    <style>${STYLE}</style>
    <main><h1>${heading}</h1>${content}</main>`;
  return { status, headers: { 'content-type': 'text/html; charset=utf-8' }, body };
}
