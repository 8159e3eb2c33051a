/** What a conversation knows of those whom its texts name. */
import { type ReactNode, use, useMemo } from 'react';
import { mentionOf } from '#src/chat/lines/mention-of.ts';
import type { PaneActions } from '#src/chat/view/actions.ts';
import { MentionPattern } from '#src/chat/view/mention-pattern.tsx';
import { MentionCards } from '#storybook/src/components/app/message/mention.tsx';
import {
  type ReferenceLookups,
  References,
} from '#storybook/src/components/app/reference-chip/references-context.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type NamesProps = {
  /** Always the same until something in it changes. */
  mentionables: readonly MemberLook[];
  profile: PaneActions['profile'];
  children?: ReactNode;
};

/**
 * Bots go by their seed and other members by their id. The references and the cards below must
 * both use this, or one would miss bots that the other finds.
 */
const idOf = ({ bot, id, seed }: MemberLook) => (bot ? seed : id);

export function Names({ mentionables, profile, children }: NamesProps) {
  // The lookups from further out are kept: they are spread into the new ones, and asked about
  // whatever isn't a member here.
  const around = use(References);
  const pattern = useMemo(
    () => mentionOf(['here', ...mentionables.map(({ name }) => name)]),
    [mentionables],
  );
  const references = useMemo((): ReferenceLookups => {
    // If two members had the same id, the later one would win.
    const known = new Map(mentionables.map((member) => [idOf(member), member]));
    return {
      ...around,
      resolve(reference) {
        const { kind, id } = reference;
        const member = kind === 'person' || kind === 'bot' ? known.get(id) : undefined;
        return member ? { label: member.name, member } : around.resolve?.(reference);
      },
    };
  }, [around, mentionables]);

  // What was called can be an id or a name. An exact id goes first, so a member who is named like
  // somebody's id can't take that card. Names match in any case, so "BOB" finds bob, and the first
  // in the list wins among equal names.
  const card = (called: string) => {
    const name = called.toLowerCase();
    const author =
      mentionables.find((each) => idOf(each) === called) ??
      mentionables.find((each) => each.name.toLowerCase() === name);
    const authorId = author && idOf(author);
    return author && authorId ? profile?.({ author, authorId }) : undefined;
  };
  return (
    <MentionPattern value={pattern}>
      <References value={references}>
        <MentionCards card={card}>{children}</MentionCards>
      </References>
    </MentionPattern>
  );
}
