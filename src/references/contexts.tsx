/*
 * Supplies the message components with what they need from the app: look-ups for references,
 * profile cards, the server's emoji, and ways to open app targets and paths. LiveReferences is the
 * part with state of its own: it hands out a new value whenever something the look-ups read may
 * have changed, which redraws the chips. The other providers pass on a query's answer or fixed
 * functions.
 */
import { type ReactNode, useEffect, useMemo, useReducer } from 'react';
import { createReleases } from '#common/releases.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { appTarget } from '#src/references/app-target.ts';
import { lookups } from '#src/references/look-up.ts';
import { entriesOf, replaced } from '#src/workspace/features.ts';
import { openPath } from '#src/workspace/open-place.ts';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import { roomHere } from '#src/workspace/place-store.ts';
import { ProfileCards } from '#storybook/src/components/app/message/mention.tsx';
import { References } from '#storybook/src/components/app/reference-chip/references-context.ts';
import {
  AppOpen,
  MessageNavigation,
  ServerEmoji,
} from '#storybook/src/lib/message-text/contexts.ts';
import { toast } from '#storybook/src/lib/toast.ts';

type Around = { children: ReactNode };

/** Whoever refers to something draws it anew when its name or look has changed. */
export function LiveReferences({ children }: Around) {
  // Used only as triggers for the memo below. The look-ups read the place by themselves when they
  // are called.
  const members = usePlace(({ server }) => server?.members);
  const channels = usePlace(({ server }) => server?.channels);
  const room = usePlace(roomHere);
  const { data: bots } = useQuery('bots.list', { room: room ?? '' }, { enabled: !!room });
  // Counts up whenever a watched source reports a change, say from 0 to 1. The number itself is
  // never shown; as a dependency it makes the memo build a new object.
  const [learnt, learn] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    const releases = createReleases();
    for (const { entry } of entriesOf('references')) {
      if (entry.watch) releases.add(entry.watch(learn));
    }
    // Ends all the watches together on unmount. Without it the sources would go on calling learn.
    return releases.release;
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the look-ups read
  const value = useMemo(() => ({ ...lookups }), [members, channels, bots, learnt]);
  return (
    <References value={value}>
      <ProfileCards value={profileCard}>{children}</ProfileCards>
    </References>
  );
}

function profileCard(id: string): ReactNode {
  // Tries the id as a person first, then as a bot. A kind that doesn't know the id adds nothing,
  // so a bot's id gives an empty list for "person" and the bot as the first entry.
  const [member] = (['person', 'bot'] as const).flatMap(
    (kind) => lookups.resolve({ kind, id, label: '' })?.member ?? [],
  );
  return member && replaced('profileCards', null, { id, member });
}

/**
 * One shared list, so the context value stays the same object while there is no data. A new [] at
 * each render would redraw all who read it.
 */
const NO_EMOJI: readonly never[] = [];

export function EmojiOfServer({ children }: Around) {
  const serverId = usePlace(({ server }) => server?._id);
  const { data } = useQuery(
    'emoji.list',
    { serverId: serverId ?? '' },
    { enabled: serverId !== undefined },
  );
  return <ServerEmoji value={data ?? NO_EMOJI}>{children}</ServerEmoji>;
}

export const AppTargets = ({ children }: Around) => (
  <AppOpen value={openApp}>
    <MessageNavigation value={openPath}>{children}</MessageNavigation>
  </AppOpen>
);

function openApp(target: string) {
  // A preview belongs to a project and opens without a server; other targets need one open. A
  // target that no feature knows does nothing.
  const isPreview = target.startsWith('platform-preview:');
  if (!isPreview && !getPlace().server) toast.error('Open a server first.');
  else appTarget(target)?.();
}
