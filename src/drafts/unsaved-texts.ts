import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import { session } from '#src/lib/backend/link.ts';
import type { UnsavedText, UnsavedTexts } from '#storybook/src/components/app/use-unsaved-text.ts';

const unsavedText = z.object({ text: z.string(), over: z.string() });

/** Those that may hold keys: they go with the page. */
const secrets = new Map<string, UnsavedText>();

/**
 * What the person has typed into fields and not saved yet, among their other drafts.
 *
 * @param aboutId the id of what the fields are about, such as a project or a channel
 */
export function unsavedTextsOf(aboutId: string) {
  const keyOf = (id: string) => `settings:${aboutId}:${id}`;
  const secretOf = (id: string) => `${session.ids().profile}/${keyOf(id)}`;
  const shown = new Map<string, string>();
  const texts: UnsavedTexts = {
    read(id) {
      const left = readJson(unsavedText, getDraft(keyOf(id)));
      shown.set(id, left?.text ?? '');
      return left ?? secrets.get(secretOf(id));
    },
    keep(id, text, secret) {
      if (secret) {
        if (text) secrets.set(secretOf(id), text);
        else secrets.delete(secretOf(id));
        return;
      }
      shown.set(id, text?.text ?? '');
      saveDraft(keyOf(id), text ? JSON.stringify(text) : '');
    },
  };
  return {
    ...texts,
    /** All that stands unsaved in the fields, as one text. Without what may hold keys. */
    words: () => [...shown.values()].filter(Boolean).join('\n\n'),
  };
}
