import { wordsBegun } from '#src/drafts/drafts.ts';
import { unsavedTextsOf } from '#src/drafts/unsaved-texts.ts';
import { getWhere } from '#src/projects/where/place-in-project.ts';
import { NEW_TICKET } from '#storybook/src/components/app/use-unsaved-text.ts';

/** What the person has begun in the chats of a project's panel, and as a new ticket. */
export function wordsBegunIn(groupId: string): string {
  const { read } = unsavedTextsOf(groupId);
  const ticket = [NEW_TICKET.title, NEW_TICKET.detail].map((id) => read(id)?.text);
  return [wordsBegun(...getWhere(groupId).chats), ...ticket].filter(Boolean).join('\n\n');
}
