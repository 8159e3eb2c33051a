/** The client: it finds out who is there, and shows them what the address leads to. */
import { Route, Switch } from 'wouter';
import { go } from '#src/address.ts';
import { BotScreen } from '#src/bot-screen/bot-screen.tsx';
import { DevWindow } from '#src/bots/activity/dev-window.tsx';
import { AddBot } from '#src/bots/sharing/shared-bot.tsx';
import { Boundary } from '#src/boundary.tsx';
import { DesktopCommands } from '#src/desktop.tsx';
import { features } from '#src/features.ts';
import { FindServers, JoinInvite, JoinPublic } from '#src/join/link-screens.tsx';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { useHeavyPictures } from '#src/lib/heavy-pictures.ts';
import { useLostPictures } from '#src/lib/live-guard/use-lost-pictures.ts';
import { useSlow } from '#src/lib/use-slow.ts';
import { Notices } from '#src/notices.tsx';
import { AppSession } from '#src/sign-in/app-session.tsx';
import { SignIn } from '#src/sign-in/sign-in.tsx';
import { Entries } from '#src/workspace/entries.tsx';
import { setFeatures } from '#src/workspace/features.ts';
import { Workspace } from '#src/workspace/workspace.tsx';
import { AppError } from '#storybook/src/components/app/frame/app-error.tsx';
import { ConnectingState } from '#storybook/src/components/app/frame/connecting-state.tsx';
import { MessageNavigation } from '#storybook/src/lib/message-text/contexts.ts';

// Done as the module loads, so the features are in place before anything renders.
setFeatures(features);

/**
 * What stands beside `Gate` is mounted whether or not the person is signed in, and stays so while
 * the screens change. The provider gives `go` to links inside messages, so they move within the
 * client.
 */
export function App() {
  // First: those that it shows smaller aren't lost.
  useHeavyPictures();
  useLostPictures();
  return (
    <MessageNavigation value={go}>
      <DesktopCommands />
      <AppSession />
      <Gate />
      <Notices />
      <BotScreen />
    </MessageNavigation>
  );
}

/**
 * Chooses by what is known of the person: undefined while that is still open, then true or false.
 * Treating undefined as signed out would flash the sign-in screen at people who are signed in.
 */
function Gate() {
  const signedOut = useSignedOut();
  if (signedOut === undefined) return <Connecting />;
  if (signedOut) return <SignIn />;
  // `Entries` stands outside the `Switch`, so going from one screen to another doesn't take it
  // down. The `Switch` shows the first route that fits, which is why the one without a path comes
  // last: it takes everything else, such as `/invite/a/b`. The key on `JoinPublic` makes a new
  // server id start with fresh state. A new screen here also has to be added to
  // `replacesWorkspace`.
  return (
    <Boundary otherwise={<AppError onReload={() => location.reload()} />}>
      <Entries of="session" />
      <Switch>
        <Route path="/invite/:code">{({ code }) => <JoinInvite code={code} />}</Route>
        <Route path="/join/:serverId">
          {({ serverId }) => <JoinPublic key={serverId} serverId={serverId} />}
        </Route>
        <Route path="/bot/:code">{({ code }) => <AddBot code={code} />}</Route>
        <Route path="/dev">
          <DevWindow />
        </Route>
        <Route path="/servers">
          <FindServers />
        </Route>
        <Route>
          <Workspace />
        </Route>
      </Switch>
    </Boundary>
  );
}

/**
 * A component of its own, so that `useSlow` runs just while the connecting state is on show.
 */
const Connecting = () => <ConnectingState slow={useSlow()} />;
