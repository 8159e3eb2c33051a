import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, saveDraft } from '#src/drafts/drafts.ts';
import type { UnsavedTexts } from '#storybook/src/components/app/unsaved-texts.ts';

const unsavedText = z.object({ text: z.string(), over: z.string() });

/** What the person has typed into the fields of a project and not saved yet, among their other drafts. */
export function unsavedTextsOf(groupId: string) {
  const keyOf = (id: string) => `settings:${groupId}:${id}`;
  const shown = new Map<string, string>();
  const texts: UnsavedTexts = {
    read: (id) => readJson(unsavedText, getDraft(keyOf(id))),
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
