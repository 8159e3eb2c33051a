/*
 * Shows a channel's pinned messages as cards under a fixed header, each with a press that jumps to
 * the message and, for those who may pin, a button that unpins it. The panel holds no state: what
 * has loaded, failed or gone offline comes in as props, and every press goes out by id. The owner
 * has to take an unpinned message out of `pins` itself.
 */
import { Pin, PinOff } from 'lucide-react';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { OfflineNote } from '#storybook/src/components/app/frame/offline-note.tsx';
import { LoadFailedPanel } from '#storybook/src/components/app/load-failed.tsx';
import {
  PanelHeader,
  PanelList,
} from '#storybook/src/components/app/panels/channel-panel-popover.tsx';
import {
  MessageCard,
  type MessageCardContent,
} from '#storybook/src/components/app/panels/message-card.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';

type PinsPanelProps = {
  /** Absent until they have come. */
  pins?: readonly (MessageCardContent & { id: string })[];
  /**
   * Decides both whether cards carry an Unpin button and which hint an empty list gives.
   */
  canPin: boolean;
  /**
   * Counts only while `pins` is absent: a list that has come stays on screen through a later
   * failure.
   */
  failed: boolean;
  retrying: boolean;
  offline: boolean;
  onRetry: () => void;
  onJump: (id: string) => void;
  onUnpin: (id: string) => void;
};

export const PinsPanel = (props: PinsPanelProps) => (
  <>
    <PanelHeader icon={Pin}>Pinned messages</PanelHeader>
    <PanelList>
      <PinList {...props} />
    </PanelList>
  </>
);

/**
 * The rest, `retrying` and `onRetry`, goes on to the failure panel as it is. The failure has to be
 * asked for before the spinner, as both cases lack pins. An empty list is not an absent one: it
 * passes both and gets its own text.
 */
function PinList({ pins, canPin, failed, offline, onJump, onUnpin, ...retry }: PinsPanelProps) {
  if (!pins && failed) return <LoadFailedPanel what="pinned messages" {...retry} />;
  if (!pins) return <Spinner className="m-8 self-center text-muted-foreground" />;
  return (
    <>
      {offline && <OfflineNote />}
      {!pins.length && (
        <EmptyPanel
          icon={<Pin />}
          title="No pinned messages"
          description={
            canPin
              ? 'Right-click a message and pick Pin to keep it here.'
              : 'Pinned messages in this channel show up here.'
          }
        />
      )}
      {pins.map(({ id, ...pin }, index) => (
        <MessageCard
          key={id}
          {...pin}
          index={index}
          onClick={() => onJump(id)}
          actions={
            canPin && (
              <Button
                variant="outline"
                size="icon-xs"
                aria-label={`Unpin ${pin.author.name}’s message`}
                title="Unpin"
                onClick={() => onUnpin(id)}
                className="bg-popover opacity-0 focus-visible:opacity-100 group-hover/card:opacity-100"
              >
                <PinOff className="size-3.5" />
              </Button>
            )
          }
        />
      ))}
    </>
  );
}
