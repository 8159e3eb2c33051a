import { type Answer, escapeHtml } from '#backend/local/web/answer.ts';

/** A page that leads back into the app. */
export function toApp(title: string, link: string): Answer {
  const address = escapeHtml(link);
  return page(
    title,
    `<meta http-equiv="refresh" content="0;url=${address}"><a href="${address}">Open Plenora</a>`,
  );
}

/** What a browser shows of the backend. */
export function page(title: string, content: string, status = 200): Answer {
  const heading = escapeHtml(title);
  const body = `<!doctype html><html lang="en"><meta charset="utf-8"><title>${heading}</title>
    <style>
      body { font: 1rem/1.5 system-ui; max-width: 22rem; margin: 20vh auto; padding: 0 1rem }
      input, button { display: block; width: 100%; box-sizing: border-box; margin: .5rem 0; padding: .6rem; font: inherit }
      input:is([type=radio], [type=checkbox]) { display: inline; width: auto; margin: .25rem }
      fieldset { border: 0; padding: 0; margin: 1rem 0 } fieldset label { display: block }
      legend { font-weight: bold } code { overflow-wrap: anywhere }
    </style>
    <h1>${heading}</h1>${content}`;
  return { status, headers: { 'content-type': 'text/html; charset=utf-8' }, body };
}
