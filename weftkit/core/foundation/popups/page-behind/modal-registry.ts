import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import type { Use } from '#weftkit/core/foundation/platform/shared.ts';

/** What modal popups did to the page, shared by every copy of the kit. */
export const modalRegistry = pageWide('weftkit.modal@2', () => ({
  /** Documents whose page is held still. */
  locks: new Map<Document, Use>(),
  /** Elements that some region holds inert. */
  inert: new Map<Element, Use>(),
}));
