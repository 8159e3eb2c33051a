import { z } from 'zod';
import { readJson } from '#realtime/read-json.ts';
import { getDraft, saveDraft } from '#src/chat/composer/drafts.ts';
import type { UnsavedTexts } from '#storybook/src/components/app/project-settings/unsaved-texts.ts';

const unsavedText = z.object({ text: z.string(), over: z.string() });

/** What the person has typed in the settings of a project and not saved yet, among their other drafts. */
export function unsavedTextsOf(groupId: string): UnsavedTexts {
  const keyOf = (id: string) => `settings:${groupId}:${id}`;
  return {
    read: (id) => readJson(unsavedText, getDraft(keyOf(id))),
    keep: (id, text) => saveDraft(keyOf(id), text ? JSON.stringify(text) : ''),
  };
}
