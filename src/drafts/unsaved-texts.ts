import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import type { UnsavedTexts } from '#storybook/src/components/app/unsaved-texts.ts';

const unsavedText = z.object({ text: z.string(), over: z.string() });

/**
 * What the person has typed into fields and not saved yet, among their other drafts.
 *
 * @param aboutId the id of what the fields are about, such as a project or a channel
 */
export function unsavedTextsOf(aboutId: string) {
  const keyOf = (id: string) => `settings:${aboutId}:${id}`;
  const shown = new Map<string, string>();
  const texts: UnsavedTexts = {
    read(id) {
      const left = readJson(unsavedText, getDraft(keyOf(id)));
      shown.set(id, left?.text ?? '');
      return left;
    },
    keep(id, text) {
      shown.set(id, text?.text ?? '');
      saveDraft(keyOf(id), text ? JSON.stringify(text) : '');
    },
  };
  return {
    ...texts,
    /** All that stands unsaved in the fields, as one text. */
    words: () => [...shown.values()].filter(Boolean).join('\n\n'),
  };
}
