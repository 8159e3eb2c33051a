/*
 * Draws the lines of a log that tell of an event: somebody joined, a mod or pin note, or something
 * a bot did. The first of these fields that is set decides, in that order. Only bot events can
 * carry a thread chip here, or the request that they came from, which opens in a popup tied to the
 * signed-out state.
 */
import { useState } from 'react';
import type { ViewActions } from '#src/chat/view/actions.ts';
import { reactTo } from '#src/chat/view/message-menu.ts';
import { useSignedOut } from '#src/lib/backend/use-signed-out.ts';
import { usePlace } from '#src/workspace/place.ts';
import { mayAskBots } from '#src/workspace/place-store.ts';
import { ThreadChip } from '#storybook/src/components/app/message/chips.tsx';
import { SavedBotRequest } from '#storybook/src/components/app/message/saved-bot-request.tsx';
import {
  BotEventLine,
  JoinLine,
  ModLine,
  PinLine,
} from '#storybook/src/components/app/message/system-lines.tsx';
import type { ChatLine } from '#storybook/src/lib/look/chat-line.ts';

type SystemLineProps = { line: ChatLine; act: ViewActions; threadArrived: boolean };

/** A line that nobody wrote. */
export function SystemLine({ line, act, threadArrived }: SystemLineProps) {
  const { id, author, text, mine, joined, mod, pin, event, reactions, thread } = line;
  // Stands above the returns because hooks must run in the same order at each drawing, although
  // only the join line uses it.
  const asksBots = usePlace(mayAskBots);
  if (joined) {
    return (
      <JoinLine
        name={author.name}
        text={text}
        mine={mine}
        asksBots={asksBots}
        reactions={reactions}
        onReact={(emoji) => void reactTo(act, id, emoji)}
      />
    );
  }
  if (mod) return <ModLine mod={mod} />;
  if (pin) return <PinLine pin={pin} onOpen={act.openMessage} onShowPins={act.showPins} />;
  // A line with none of the four fields draws nothing.
  if (!event) return null;
  // What was made in a talk of its own has none.
  const isRequest = event.kind === 'spawned' && !event.project && !event.lead && text !== '';
  return (
    <BotEventLine event={event}>
      {(isRequest || thread) && (
        <>
          {isRequest && <SavedRequest text={text} />}
          {thread && (
            <ThreadChip
              thread={thread}
              arrived={threadArrived}
              onOpen={() => act.openThread?.(id)}
            />
          )}
        </>
      )}
    </BotEventLine>
  );
}

/** It closes when the person is signed out. */
function SavedRequest({ text }: { text: string }) {
  const signedOut = useSignedOut();
  // Remembers the signed-out state at the moment of opening. Opened at false, it no longer matches
  // once that turns true, and the popup closes without an effect. The object around it tells
  // "closed" from "opened while the state was undefined".
  const [opened, setOpened] = useState<{ signedOut: boolean | undefined }>();
  return (
    <SavedBotRequest
      text={text}
      open={!!opened && opened.signedOut === signedOut}
      onOpenChange={(open) => setOpened(open ? { signedOut } : undefined)}
    />
  );
}
