/** What the open place gives to the panes of its conversations: the channel's and a thread's. */
import { isBelow } from '#backend/permission-names/ranks.ts';
import type { ReachableBot } from '#backend/records/bot.ts';
import type { PersonRecord } from '#backend/records/person.ts';
import type { Answer } from '#realtime/procedure-types.ts';
import { mayMakeBots } from '#src/bots/may-make-bots.ts';
import { toMentionable } from '#src/chat/lines/member-look.ts';
import type { ChannelPaneProps } from '#src/chat/panes/channel-pane.tsx';
import type { ChatRoom } from '#src/chat/room/use-chat-room.tsx';
import type { LineAuthor } from '#src/chat/view/actions.ts';
import { peopleHere } from '#src/people/people-here.tsx';
import { replaced } from '#src/workspace/features.ts';
import { firstChannel } from '#src/workspace/first-channel.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { can, isManager, mayInvite, ownTimeout, type Place } from '#src/workspace/place-store.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * Works out, from a single state of the place, what doesn't depend on the room. `panePropsOf`
 * takes the result together with the room's bots and turns it into props. Without a server, as
 * `isFirst` shows, nothing counts as the first channel.
 */
export const partsOf = (place: Place) => {
  const { me, dm, server, cid } = place;
  return {
    me,
    dm,
    people: peopleHere(place),
    serverName: server?.name,
    isFirst: !!server && firstChannel(server.channels)?._id === cid,
    rights: {
      invites: isManager(place) && mayInvite(place),
      channels: can(place, 'can_manage_channels'),
      messages: can(place, 'can_manage_messages'),
      projects: can(place, 'can_create_projects'),
      bots: mayMakeBots(place),
      timeout: ownTimeout(place),
    },
  };
};

/** Whoever left has nobody above them any more. */
function mayModerate(authorId: string): boolean {
  // The place is read when the question is asked, not when the pane was drawn, so a change of role
  // since then counts.
  const { me, server } = getPlace();
  const memberOf = (id: string | undefined) => server?.members.find((each) => each.id === id);
  const [own, author] = [memberOf(me?.id), memberOf(authorId)];
  // An author who isn't among the members may be moderated. For one who is, the reader must be a
  // member too and rank above them.
  return !author || (!!own && isBelow(author, own));
}

const NO_BOTS: readonly ReachableBot[] = [];

/**
 * Keyed by the array of people itself, so a changed membership must come as a new array: one
 * altered in place would keep its old looks. Entries for arrays no longer in use can be collected.
 */
const looks = new WeakMap<readonly PersonRecord[], readonly MemberLook[]>();

/** Of a large server they are made once, though its panes are drawn for each message. */
function mentionablesOf(
  people: readonly PersonRecord[],
  bots: ChatRoom['bots'],
  reachable: readonly ReachableBot[],
) {
  const known = looks.get(people) ?? people.map(toMentionable);
  looks.set(people, known);
  // With A and the teammate B in the room, and B, C and D reachable but D not addable, this gives
  // A and C. B stays out of the second part as well, because that checks against all the room's
  // bots.
  const here = [
    ...bots.filter(({ teammate }) => !teammate),
    // Calling them brings them in.
    ...reachable.filter(({ id, canAdd }) => canAdd && !bots.some((bot) => bot.id === id)),
  ];
  // Without bots the remembered array itself is returned, so it stays the same one from call to
  // call.
  if (!here.length) return known;
  return [...known, ...here.map(({ id, name }) => ({ name, bot: true as const, seed: id }))];
}

/**
 * Reachable bots are offered only in a direct chat; elsewhere the shared empty list takes their
 * place. `moderate` is left undefined without the right to manage messages, so its presence
 * already says something.
 */
export const panePropsOf = (
  { dm, people, rights }: ReturnType<typeof partsOf>,
  { bots }: Pick<ChatRoom, 'bots'>,
  reachable: readonly ReachableBot[] = NO_BOTS,
) =>
  ({
    mentionables: mentionablesOf(people, bots, dm ? reachable : NO_BOTS),
    profile: profileOf,
    canPin: !!dm || rights.messages,
    moderate: rights.messages ? mayModerate : undefined,
    timeout: rights.timeout,
    onCatchupSource: openSource,
  }) satisfies Partial<ChannelPaneProps>;

/** None for who works for a project. */
const profileOf = ({ authorId: id, author: member }: LineAuthor) =>
  id && !member.worker ? replaced('profileCards', null, { id, member }) : undefined;

/**
 * For a message in a thread, `channel_id` is the thread and `parent_id` the channel around it:
 * "t1" under "c1" opens channel "c1" with thread "t1". Without a parent, `channel_id` is the
 * channel and no thread opens.
 */
type FoundSource = NonNullable<Answer<'catchup.source'>>;

/** Leads to a message that a catch-up cites, in its thread where it stands in one. */
const openSource = ({ id, created_at: at, channel_id, parent_id, room }: FoundSource) =>
  openPlace(
    {
      room,
      channelId: parent_id ?? channel_id,
      thread: parent_id ? channel_id : undefined,
      message: { id, at },
      exact: true,
    },
    { closeSearch: true },
  );
