/*
 * Builds the side column of who is in the open place. People come from the place itself, their
 * presence and the bots from queries, and the bots' moods from a page of the channel's messages.
 * The list is held back until presence and bots are both known, so that rows don't jump. Whether
 * the viewer can set up a bot, add one or add people is told to the list by passing a handler or
 * leaving it undefined.
 */
import { useMemo } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import { mayMakeBots } from '#src/bots/may-make-bots.ts';
import { botMoods } from '#src/chat/lines/bot-mood.ts';
import { toMember } from '#src/chat/lines/member-look.ts';
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { peopleHere } from '#src/people/people-here.tsx';
import { useOnlineHere } from '#src/people/use-online-here.ts';
import { offer, replaced } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { DMS, type Place, roomHere } from '#src/workspace/place-store.ts';
import type { SidePanel } from '#src/workspace/regions.ts';
import { MemberList, type MemberRow } from '#storybook/src/components/app/people/member-list.tsx';
import type { BotMood, MemberLook } from '#storybook/src/lib/look/member-look.ts';

/**
 * Both empty lists are constants because they serve as defaults for hook results: a fresh `[]` on
 * each render would make the `useMemo` calls that depend on them run again every time.
 */
const NOBODY: readonly string[] = [];
const NO_BOTS: readonly RoomBot[] = [];

/** Who is here: people, then the bots of the open channel. */
export const memberColumn: SidePanel = {
  // It stays while the next place comes: else it would close and open again beside the conversation.
  useOpen: () => usePlace((place) => peopleHere(place).length > 0 || placeComes(place)),
  View: function MemberColumn() {
    const people = usePlace(peopleHere);
    const me = usePlace((place) => place.me?.id);
    const { data: online = NOBODY, loading } = useOnlineHere((ids) => ids);
    const bots = useBotsHere();
    const room = usePlace(({ openRoom }) => openRoom);
    // In a conversation this is undefined, which takes away the handlers for setting up and adding
    // bots.
    const channelId = usePlace(({ dm, channel }) => (dm ? undefined : channel?._id));
    const groupId = usePlace(({ dm }) => (dm?.group ? dm.id : undefined));
    const mayMake = usePlace(mayMakeBots);
    const [setUpBot, addToGroup] = [offer('setUpBot'), offer('addToGroup')];
    // Without the right to make bots no id is passed, and the query for the person's own bots
    // stays disabled.
    const yourBots = useYourBots(mayMake ? channelId : undefined);

    const members = useMemo(() => {
      const there = new Set(online);
      return [
        ...people.map((person): MemberRow => {
          // The viewer counts as online even when the presence list doesn't hold their id.
          const here = person.id === me || there.has(person.id);
          const look = toMember(person, { id: person.id, online: here });
          return { ...look, card: cardOf(person.id, look) };
        }),
        ...(bots ?? []),
      ];
    }, [people, online, bots, me]);
    return (
      <MemberList
        // Each room's list begins at its top.
        key={room}
        place={channelId}
        // They would all move as soon as it is known who is online, and which bots are here.
        members={loading || !bots || !people.length ? undefined : members}
        onSetup={channelId && setUpBot && mayMake ? () => succeeds(setUpBot(channelId)) : undefined}
        yourBots={yourBots}
        onAddBot={
          channelId
            ? (key) => void addBot(channelId, key, yourBots?.find(({ id }) => id === key)?.name)
            : undefined
        }
        onAddPeople={groupId && addToGroup ? () => addToGroup(groupId) : undefined}
      />
    );
  },
};

/**
 * Tells whether a place was asked for but has not come yet. A conversation is still coming while
 * the list of conversations is missing or `arriving` is set; a server, while there is a `sid` but
 * no `server`. One that is gone or failed isn't waited for, so the column doesn't stay open for
 * it.
 */
const placeComes = ({ sid, cid, server, dms, arriving, gone, failed }: Place) => {
  if (gone || failed) return false;
  return sid === DMS ? cid !== undefined && (!dms || arriving) : sid !== undefined && !server;
};

const cardOf = (id: string, member: MemberLook) => replaced('profileCards', null, { id, member });

/** Those that belong to the open channel, with what they are doing; nothing until they are known. */
function useBotsHere(): readonly MemberRow[] | undefined {
  const channelId = usePlace(({ channel }) => channel?._id ?? '');
  const room = usePlace(roomHere) ?? '';
  const { data: bots = NO_BOTS, loading } = useQuery(
    'bots.list',
    { room },
    { enabled: !!room, pick: (all) => all.filter((bot) => belongsTo(bot, channelId)) },
  );
  // Messages are asked for only once there is a bot to show, so a channel without bots causes no
  // query here.
  const { data: moods } = useQuery(
    'messages.list',
    { channelId, limit: 50 },
    {
      enabled: !!channelId && bots.length > 0,
      pick: (page) => Object.fromEntries(botMoods(page?.messages ?? [])),
    },
  );
  const rows = useMemo(() => bots.map((bot) => botRow(bot, moods?.[bot.id])), [bots, moods]);
  return loading ? undefined : rows;
}

/** Bots of the person's own that live in this server, and don't work in the channel yet. */
function useYourBots(channelId: string | undefined) {
  const room = usePlace(({ server }) => server?._id);
  const here = useBotsHere();
  const { data: mine } = useQuery('bots.mine', undefined, { enabled: !!channelId });
  // `botRow` puts the bot's id into `seed`, which is why that is compared. While `here` is still
  // undefined, no bot is dropped as already present.
  return mine?.filter(
    (bot) =>
      bot.kind === 'staying' && bot.room === room && !here?.some(({ seed }) => seed === bot.id),
  );
}

const addBot = (channelId: string, key: string, name = 'that bot') =>
  succeeds(rpc.bots.addToRoom({ channelId, key }), `Couldn't add ${name}.`);

/**
 * Any one of three links is enough: a bot with home c1 and groups c2 and c3 is listed in all three
 * channels. Teammates are left out whatever their links.
 */
const belongsTo = ({ teammate, channel_id, home, groups }: RoomBot, channelId: string) =>
  !teammate && [channel_id, home, ...(groups ?? [])].includes(channelId);

/** What a bot was told to be is no word about it. */
const IS_TOLD = /^You (?:coordinate|are)\s/;

/**
 * A bot in one of the three working moods is "quick" and noted as "Working". Otherwise the note is
 * its task, or else its prompt, unless that opens as an instruction: "You are a cook" gives no
 * note, "Cooks soup" is shown as it is.
 */
function botRow({ id, name, task, prompt }: RoomBot, mood: BotMood | undefined): MemberRow {
  const works = mood === 'thinking' || mood === 'replying' || mood === 'asking';
  const look: MemberLook = { name, bot: true, seed: id, ...(mood && { mood }) };
  return {
    ...look,
    kind: works ? 'quick' : 'staying',
    note: works ? 'Working' : (task ?? (IS_TOLD.test(prompt) ? undefined : prompt)),
    card: cardOf(id, look),
  };
}
