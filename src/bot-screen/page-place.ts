/** Where a control stands, as far as somebody has to open something to see it: a dialog and its page. */
import { frameTurn } from '#weftkit/core/page/agent/frames.ts';
import { nameOf } from '#weftkit/core/page/observe/labels.ts';

export type PagePlace = { readonly dialog?: string; readonly page?: string };

const DIALOG = '[role=dialog], dialog';
const PAGE = '[aria-current=page]';

export function placeOf(element: Element): PagePlace {
  const dialog = element.closest(DIALOG);
  return dialog ? { dialog: nameOf(dialog), page: textOf(dialog.querySelector(PAGE)) } : {};
}

/** The page that an open dialog shows. */
export function shownPage(): PagePlace | undefined {
  const page = document.querySelector(`:is(${DIALOG}) ${PAGE}`);
  return page ? placeOf(page) : undefined;
}

/** Turns to a page of a dialog that is open, unless it shows already. */
export async function openPage({ dialog, page }: PagePlace): Promise<boolean> {
  if (!dialog || !page) return false;
  const open = [...document.querySelectorAll(DIALOG)].find((one) => nameOf(one) === dialog);
  if (!open || textOf(open.querySelector(PAGE)) === page) return false;
  const button = [
    ...open.querySelectorAll<HTMLElement>('nav button, [role=navigation] button'),
  ].find((one) => textOf(one) === page);
  button?.click();
  await frameTurn();
  return button !== undefined;
}

const textOf = (element: Element | null) => element?.textContent.trim() || undefined;
