/*
 * Shows a dialog that gathers ids and an optional name, then hands them to the caller as a chat or
 * a voice room. People and bots are picked from one list into one array of ids, which is split in
 * two only when the room is created. Both buttons, and submitting the form, lead to the same start
 * routine, which lets one attempt run at a time. It closes the dialog on success and keeps it
 * open, with everything filled in, on failure.
 */
import { Phone } from 'lucide-react';
import { useRef, useState } from 'react';
import {
  PickablePeople,
  type PickerLoading,
  type PickerRow,
  togglePicked,
} from '#storybook/src/components/app/people/pickable-people.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { failureWords } from '#storybook/src/lib/failure-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/**
 * Limits what can be typed; the spaces around the name are trimmed later, so what is sent may be
 * shorter.
 */
const MAX_NAME = 100;

export type NewRoom = {
  readonly kind: 'chat' | 'voice';
  /** May be empty. */
  readonly name: string;
  readonly people: readonly string[];
  readonly bots: readonly string[];
};

type NewRoomDialogProps = PickerLoading & {
  readonly people: readonly PickerRow[] | undefined;
  /** None where there are no bots to bring along; nothing while they load. */
  readonly bots: readonly PickerRow[] | undefined;
  /**
   * Counts people and bots together. With the default of 9, a tenth pick leaves the selection as
   * it was.
   */
  readonly max?: number;
  /** Whether a call can be started with it. */
  readonly withCall?: boolean;
  /**
   * A rejection is shown as a toast and leaves the dialog open for another try.
   */
  readonly onCreate: (room: NewRoom) => Promise<unknown>;
  readonly onClose: () => void;
};

/** Starts a chat, or a call, with whoever is picked. */
export function NewRoomDialog({
  people,
  bots,
  max = 9,
  withCall = true,
  onCreate,
  onClose,
  ...loading
}: NewRoomDialogProps) {
  // Holds ids of people and bots alike, in the order they were picked.
  const [picked, setPicked] = useState<readonly string[]>([]);
  const [name, setName] = useState('');
  // Names the kind that is being started, so that its own button can be marked; undefined while
  // nothing runs.
  const [starting, setStarting] = useState<NewRoom['kind']>();
  // The state above changes only with the next render, so a second submit before that would still
  // find it unset. The ref changes at once and stops it.
  const isStarting = useRef(false);

  async function start(kind: NewRoom['kind']) {
    if (isStarting.current) return;
    isStarting.current = true;
    setStarting(kind);
    // While the bots load, none of them is listed, so an id that matches no bot belongs to a
    // person.
    const isBot = (id: string) => !!bots?.some((bot) => bot.id === id);
    try {
      await onCreate({
        kind,
        name: name.trim(),
        people: picked.filter((id) => !isBot(id)),
        bots: picked.filter(isBot),
      });
      // Reached only after the room was created; a rejection skips it.
      onClose();
    } catch (error) {
      toast.error(failureWords(error, "Couldn't start it"));
    }
    // Runs after success and failure alike, since the catch lets nothing from the creation
    // through. Without it, a failed attempt would block the next one.
    isStarting.current = false;
    setStarting(undefined);
  }

  const invited = picked.length ? `${picked.length} others` : 'nobody else yet';
  // Either start disables both buttons, but only the one whose kind matches gets the pending mark.
  // An empty string puts the attribute there, undefined leaves it out.
  const pending = (kind: NewRoom['kind']) => ({
    disabled: !!starting,
    focusableWhenDisabled: true,
    'data-pending': starting === kind ? '' : undefined,
  });
  return (
    <Dialog open onOpenChange={closeUnless(!!starting, onClose)}>
      <DialogContent data-conversations="" initialFocus="input">
        <DialogHeader>
          <DialogTitle>New chat</DialogTitle>
          <DialogDescription>
            Pick who's in it. You can add or remove people and bots later.
          </DialogDescription>
        </DialogHeader>
        <form
          className="grid gap-3"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            void start('chat');
          }}
        >
          <PickablePeople
            {...loading}
            label="Find people and bots"
            groups={[
              { heading: 'People', rows: people },
              { heading: 'Bots', rows: bots },
            ]}
            picked={picked}
            onToggle={(id) => setPicked((now) => togglePicked(now, id, max))}
            what={bots ? 'people' : 'people and bots'}
            nobody="Nobody by that name."
          />
          <Input
            aria-label="Name it (optional)"
            placeholder="Name it (optional)"
            maxLength={MAX_NAME}
            value={name}
            onValueChange={setName}
          />
          <DialogFooter>
            <p role="status" className="me-auto text-muted-foreground text-note tabular-nums">
              {picked.length ? `${picked.length} picked` : 'Just you for now'}
            </p>
            {withCall && (
              <Button
                variant="secondary"
                data-agent-confirm={`Calls ${invited}`}
                {...pending('voice')}
                onClick={() => start('voice')}
              >
                <Phone />
                Start with a call
              </Button>
            )}
            <Button
              type="submit"
              data-agent-confirm={`Starts a chat with ${invited}`}
              {...pending('chat')}
            >
              Start chat
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
