/** The person's side of the bots at their screen: what they ask and changed, and where they point. */
import { useEffect, useRef, useSyncExternalStore } from 'react';
import { screenCursor } from '#src/bot-screen/pointer.ts';
import { ScreenCalls } from '#src/bot-screen/screen-calls.ts';
import { screenState } from '#src/bot-screen/state.ts';
import { PresenceCursors } from '#src/cursors/presence-cursors.tsx';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { BotScreenAsk } from '#storybook/src/components/app/bot-screen/bot-screen-ask.tsx';
import { BotScreenColumn } from '#storybook/src/components/app/bot-screen/bot-screen-column.tsx';
import { BotScreenNotices } from '#storybook/src/components/app/bot-screen/bot-screen-notices.tsx';
import { hideFromTop, showOnTop } from '#weftkit/core/foundation/popups/display/top-layer.ts';
import { bindPersistentLayer } from '#weftkit/core/foundation/popups/layers/persistent-layers.ts';

/**
 * Kept outside the component, because useSyncExternalStore subscribes anew whenever it is given
 * another function.
 */
const subscribe = (notify: () => void) => screenState.subscribe(() => notify());

export function BotScreen() {
  const { asks, suggestions, undo, uses } = useSyncExternalStore(subscribe, screenState.get);
  // Only the oldest question is on show. askPerson adds new ones at the end and an answer removes
  // its own, so the next moves up; the key gives it a fresh component.
  const [ask] = asks;
  const signedOut = useSignedOut();
  // Calls are served only when signedOut is exactly false, so a state that isn't known yet holds
  // them back.
  return (
    <>
      {signedOut === false && <ScreenCalls />}
      <BotScreenColumn shown={!!ask || !!undo || suggestions.length + uses.length > 0}>
        {ask && (
          <BotScreenAsk
            key={ask.id}
            bot={ask.bot}
            wish={ask.wish}
            sentence={ask.sentence}
            element={ask.element}
            onAnswer={ask.answer}
          />
        )}
        <BotScreenNotices suggestions={suggestions} undo={undo} uses={uses} />
      </BotScreenColumn>
      <BotCursorLayer />
    </>
  );
}

/** A little longer than the pointer takes to fade. */
const GONE_MS = 4_000;

/** Above everything, dialogs included, for as long as a bot points somewhere. */
function BotCursorLayer() {
  const layer = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let leave: (() => void) | undefined;
    // Runs after the pause and on unmount. Clearing leave is what lets the next movement show the
    // layer again.
    const hide = () => {
      leave?.();
      leave = undefined;
      if (layer.current) hideFromTop(layer.current);
    };
    // Each movement restarts the 4,000 ms, but only the first after a pause raises the layer:
    // while leave is set, it is already on top.
    const stop = screenCursor.subscribe(() => {
      clearTimeout(timer);
      timer = setTimeout(hide, GONE_MS);
      if (leave || !layer.current) return;
      showOnTop(layer.current);
      leave = bindPersistentLayer(layer.current);
    });
    // Unsubscribes first, so that no late movement can start a timer or raise the layer again
    // after the cleanup.
    return () => {
      stop();
      clearTimeout(timer);
      hide();
    };
  }, []);
  return (
    <div
      ref={layer}
      popover="manual"
      aria-hidden="true"
      className="pointer-events-none fixed inset-0 m-0 size-full max-h-none max-w-none border-0 bg-transparent p-0"
    >
      <PresenceCursors feed={screenCursor} />
    </div>
  );
}
