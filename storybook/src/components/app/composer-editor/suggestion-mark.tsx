/*
 * Picks one mark for a row by testing the suggestion's fields in a fixed order: emoji first, then
 * member, then reference. A suggestion with none of the three gets no mark.
 */
import type { ComposerSuggestion } from '#storybook/src/components/app/composer-editor/suggestion.ts';
import { Emoji } from '#storybook/src/components/app/emoji/emoji.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { ReferenceIcon } from '#storybook/src/components/app/reference-chip/reference-icon.tsx';

/** What stands before a suggestion: an emoji, a face or the icon of a thing. */
export function SuggestionMark({ suggestion }: { suggestion: ComposerSuggestion }) {
  const { emoji, member, reference } = suggestion;
  if (emoji) {
    return (
      <span className="w-5 shrink-0 text-center text-body">
        <Emoji emoji={emoji} />
      </span>
    );
  }
  if (member) {
    // The copy overrides `online`, whatever the member carries, and leaves the suggestion's own
    // object unchanged.
    return <MemberAvatar member={{ ...member, online: false }} className="size-5 shrink-0" />;
  }
  if (reference) return <ReferenceIcon kind={reference.kind} className="mx-0.5 size-4" />;
  return null;
}
