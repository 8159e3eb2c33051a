/** Everything that a signed-in person sees, put together from what the features bring. */
import { useEffect } from 'react';
import { useOnline } from '#src/chat/presence/use-online.ts';
import { presenceSurface } from '#src/cursors/use-presence.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { useSlow } from '#src/lib/use-slow.ts';
import { Dialogs } from '#src/workspace/dialogs.tsx';
import { Around, Entries } from '#src/workspace/entries.tsx';
import { entriesOf, replaced } from '#src/workspace/features.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { AppShell } from '#src/workspace/frame/app-shell.tsx';
import { usePlaceCovered } from '#src/workspace/frame/covered.ts';
import { ShellSkeleton } from '#src/workspace/frame/shell-skeleton.tsx';
import { UpdateButton } from '#src/workspace/frame/update-button.tsx';
import { UserFoot } from '#src/workspace/frame/user-foot.tsx';
import { keepFocus } from '#src/workspace/keep-focus.ts';
import { retryPlace, usePlace } from '#src/workspace/place.ts';
import { keepPlace } from '#src/workspace/place-keeper.ts';
import { CARDS, type Place } from '#src/workspace/place-store.ts';
import type { SidePanel } from '#src/workspace/regions.ts';
import { belongs, useSidePanel } from '#src/workspace/side-panel.ts';
import { ConnectingState } from '#storybook/src/components/app/frame/connecting-state.tsx';

export function Workspace() {
  useOnline();
  useEffect(keepPlace, []);
  useEffect(keepFocus, []);
  const cid = usePlace((place) => place.cid);
  useEffect(() => {
    if (cid === undefined || cid === CARDS) return;
    // Whoever comes in, goes back or follows a link types into nothing otherwise.
    return focusComposer(undefined, { ifLost: true });
  }, [cid]);
  const known = usePlace(({ me, servers }) => !!me && !!servers);
  const failed = usePlace((place) => place.failed);
  useKeepTrying(failed, retryPlace);

  if (!known) return <Loading />;
  return (
    <Around of="contexts">
      <Frame />
      <Entries of="background" />
      <Dialogs />
    </Around>
  );
}

const Loading = () => (useSlow() ? <ConnectingState slow /> : <ShellSkeleton />);

/** Made once: what stands in the regions is drawn anew only where something in it changes. */
const navigation = (
  <>
    <Entries of="navigationHeader" />
    <Navigation />
    <Entries of="aboveUserBar" />
    <UpdateButton />
    <UserFoot />
  </>
);
const banners = <Entries of="banners" />;
const screen = (
  <Around of="mainPane">
    <Screen />
  </Around>
);

function Frame() {
  const aside = useOpenPanel('sidePanels');
  const members = useOpenPanel('memberList');
  const main = usePlace(mainSurface);
  const covered = usePlaceCovered();
  const surfaces = { main: covered ? undefined : main, aside: useThreadSurface() };
  return (
    <AppShell
      navigation={navigation}
      banners={banners}
      aside={aside && <aside.View key={aside.name} />}
      members={members && <members.View />}
      surfaces={surfaces}
    >
      {screen}
    </AppShell>
  );
}

function Navigation() {
  const sid = usePlace((place) => place.sid);
  return (
    <div
      key={sid}
      className="flex min-h-0 flex-1 flex-col transition-[translate,opacity] duration-move starting:opacity-0 motion-safe:starting:-translate-x-2"
    >
      {replaced('navigation', null)}
    </div>
  );
}

function Screen() {
  // Another channel's screen is another screen: nothing that was begun in one shows up in the next.
  const sid = usePlace((place) => place.sid);
  const cid = usePlace((place) => place.cid);
  return (
    <main
      key={`${sid}/${cid}`}
      data-channel={cid}
      className="flex min-h-0 flex-1 flex-col transition-opacity duration-quick starting:opacity-0"
    >
      {replaced('screens', null)}
    </main>
  );
}

/** The first of a region's panels that is open. Their number never changes, so each may use hooks. */
function useOpenPanel(region: 'sidePanels' | 'memberList') {
  const open = entriesOf(region).map(({ name, entry }: { name: string; entry: SidePanel }) => ({
    name,
    View: entry.View,
    // biome-ignore lint/correctness/useHookAtTopLevel: the entries are the same at each drawing
    isOpen: entry.useOpen(),
  }));
  return open.find(({ isOpen }) => isOpen);
}

const mainSurface = ({ sid, cid, channel }: Place) =>
  presenceSurface(cid === CARDS ? { board: sid } : { channel: channel?._id });

function useThreadSurface() {
  const panel = useSidePanel();
  const shown = usePlace((place) => belongs(panel, place));
  return shown && panel?.kind === 'thread'
    ? presenceSurface({ channel: panel.threadId })
    : undefined;
}
