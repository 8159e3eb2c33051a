/** What is said between the layer and the page of one window. */
import { z } from 'zod';
import type { Target } from '#app/platform/chromium/browser.ts';
import { PAGE_ORIGIN } from '#app/platform/chromium/page-server.ts';
import type { LayerWord, PageNames, PageWord } from '#app/platform/chromium/page-side.ts';
import type { Session } from '#app/platform/chromium/pipe.ts';

/** Any script of the page can speak, so each word is looked at before it is believed. */
const pageWord: z.ZodType<PageWord> = z.discriminatedUnion('kind', [
  z.object({
    kind: z.literal('call'),
    id: z.number(),
    path: z.string(),
    // A call without input travels without it.
    input: z.unknown().optional(),
  }),
  z.object({ kind: z.literal('keys'), combo: z.string() }),
  z.object({ kind: z.literal('changed'), focused: z.boolean() }),
  z.object({ kind: z.literal('away'), ms: z.number() }),
]);

export const PAGE_NAMES: PageNames = { send: 'tellShell', receive: 'hearShell' };

/** Has every page of the window begin with the layer's own script. */
export async function preparePages(session: Session, script: string) {
  session.tell('Page.enable');
  session.tell('Runtime.enable');
  session.tell('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
  session.tell('Runtime.runIfWaitingForDebugger');
  await Promise.all([
    session.send('Runtime.addBinding', { name: PAGE_NAMES.send }),
    session.send('Page.addScriptToEvaluateOnNewDocument', { source: script }),
  ]);
}

export function createPageLink(on: {
  /** A page of the app begins, and can be told something. */
  begun(): void;
  heard(word: PageWord): void;
}) {
  let session: Session | undefined;
  /** Where the page's own scripts run. A frame inside the page has another, and gets no answer. */
  let context: number | undefined;
  /** Counted here, since the next page's context often has the same number. */
  let pages = 0;

  return {
    attach({ session: next, id }: Target) {
      session = next;
      next.on(
        'Runtime.executionContextCreated',
        ({ context: { id: created, origin, auxData } }) => {
          if (auxData.frameId !== id || !auxData.isDefault || origin !== PAGE_ORIGIN) return;
          context = created;
          pages++;
          on.begun();
          // A page that nobody has touched yet would close without being asked.
          next.tell('Runtime.evaluate', { contextId: created, expression: '0', userGesture: true });
        },
      );
      next.on('Runtime.executionContextsCleared', () => {
        context = undefined;
      });
      next.on('Inspector.targetCrashed', () => {
        context = undefined;
      });
      next.on('Runtime.bindingCalled', ({ executionContextId, payload }) => {
        if (executionContextId === context) on.heard(pageWord.parse(JSON.parse(payload)));
      });
    },

    /** Lost while no page is there. */
    tell(word: LayerWord) {
      if (context === undefined) return;
      session?.tell('Runtime.evaluate', {
        contextId: context,
        expression: `${PAGE_NAMES.receive}(${JSON.stringify(word)})`,
      });
    },

    /** Another one once another page has begun. */
    page: () => pages,
  };
}
