/** Business servers are paid for by the seat: what kind a server is, and who has one. */
import { useState } from 'react';
import type { SeatPlan } from '#backend/records/billing.ts';
import type { MemberRecord, SeatCounts, ServerRecord } from '#backend/records/server.ts';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { longDate } from '#storybook/src/lib/format-time.ts';

/**
 * `kind` and `endsAt` together pick the state that is shown, and the other props decide whether
 * paying is offered and possible.
 */
type ServerBusinessProps = {
  readonly kind: ServerRecord['kind'];
  /** When a server whose seats have ended turns back into a community. */
  readonly endsAt?: number | undefined;
  /**
   * While the server is public, the pay button is disabled and its hint says to make the server
   * private first.
   */
  readonly isPublic: boolean;
  /**
   * False leaves out the row with the pay button, which is the only thing here that opens the
   * dialog.
   */
  readonly canPay: boolean;
  /**
   * Gets the plan of the button that was chosen in the dialog: `business` by the month,
   * `business-yearly` by the year.
   */
  readonly onPay: (plan: SeatPlan) => void;
};

/**
 * Three states are possible: a community server, a business server, and a business server whose
 * seats have ended. The first and the last can be paid for, with their own words for each, and
 * both go through the same dialog. A business server in good standing gets no pay row, as its
 * seats are already paid.
 */
export function ServerBusiness({ kind, endsAt, isPublic, canPay, onPay }: ServerBusinessProps) {
  const [open, setOpen] = useState(false);
  const isBusiness = kind === 'business';
  // An end date counts only for a business server, so a date left on a community server changes
  // nothing. The comparison is with `undefined`, so any number counts as a date.
  const ending = isBusiness && endsAt !== undefined;
  // Closes the dialog before handing the plan on, so it isn't left open over whatever paying
  // brings up.
  const pay = (plan: SeatPlan) => {
    setOpen(false);
    onPay(plan);
  };
  return (
    <SettingsSection title="Server kind">
      <SettingRow
        anchor="server-kind"
        label={isBusiness ? 'Business server' : 'Community server'}
        hint={sayKind(isBusiness, endsAt)}
      >
        {isBusiness && (
          <Badge variant={ending ? 'outline' : 'secondary'}>{ending ? 'Ending' : 'Business'}</Badge>
        )}
      </SettingRow>
      {canPay && (!isBusiness || ending) && (
        <SettingRow
          label={ending ? 'Pay again' : 'Make it a business server'}
          hint={
            isPublic
              ? 'A business server is private. Make the server private first.'
              : 'A seat is $30 a month, or $300 a year. The first seat is yours.'
          }
        >
          <Button size="sm" variant="outline" disabled={isPublic} onClick={() => setOpen(true)}>
            {ending ? 'Pay for seats' : 'Choose seats'}
          </Button>
        </SettingRow>
      )}
      <AlertDialog open={open} onOpenChange={(next) => setOpen(next)}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>
              {ending ? 'Pay for seats again?' : 'Make this a business server?'}
            </AlertDialogTitle>
            <AlertDialogDescription>
              You pay for one seat now, and it's yours. People with a seat ask bots, build and
              publish, and each seat adds $20 a month of credits to the server's wallet. Everyone
              else is chat-only: up to 5 for each seat, free. You can add seats later.
            </AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>Cancel</AlertDialogCancel>
            <Button
              variant="outline"
              data-agent-confirm="Opens the payment page for one yearly seat"
              onClick={() => pay('business-yearly')}
            >
              $300 a year
            </Button>
            <Button
              data-agent-confirm="Opens the payment page for one monthly seat"
              onClick={() => pay('business')}
            >
              $30 a month
            </Button>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    </SettingsSection>
  );
}

/**
 * The hint under the server kind. The tests go in the same order as the states: community first,
 * where `endsAt` is ignored, then a business server without an end date, then one with it.
 */
function sayKind(isBusiness: boolean, endsAt: number | undefined): string {
  if (!isBusiness) {
    return 'Free at any size. Bots are paid for by the person who asks, or by a wallet someone funded.';
  }
  if (endsAt === undefined) {
    return "Billed by the seat. Each seat adds $20 a month to the server's wallet. It stays private.";
  }
  return sayEnded(endsAt);
}

/**
 * Shared by the server kind's hint and the person's own seat row, so both tell the same story with
 * the same date.
 */
const sayEnded = (endsAt: number) =>
  `Its seats ended. Bots and building are paused, and it turns back into a community server on ${longDate(endsAt)} unless someone pays again.`;

/**
 * The section puts together the counts, the person's own seat and the requests of others. The
 * optional lists are what give somebody the means to hand out seats: without them the rows only
 * inform.
 */
type ServerSeatsProps = {
  readonly seats: SeatCounts;
  /** When it turns back into a community server: nobody gives seats until then. */
  readonly kindEndsAt?: number | undefined;
  /** The person's own seat. */
  readonly mine?: Pick<MemberRecord, 'seat' | 'seatAsked' | 'seatAnswer'> | undefined;
  /**
   * Open requests, drawn in the order given. `at` is when the person asked.
   */
  readonly requests?: readonly { id: string; name: string; at: number }[] | undefined;
  /**
   * The people in the "Give a seat" menu. With nobody in it, the menu isn't drawn.
   */
  readonly giveable?: readonly { id: string; name: string }[] | undefined;
  /**
   * Called from the person's own row, which offers it only while they have no seat, no open
   * request and no end date for the server kind.
   */
  readonly onAsk: () => void;
  /**
   * Serves both the menu and the request rows. It gets the name too, which are the two arguments
   * that `openGive` from `useGiveSeat` takes.
   */
  readonly onApprove: (id: string, name: string) => void;
  readonly onDecline: (id: string) => void;
};

/**
 * Missing lists become empty ones, so the code below can map over them and count them without a
 * check. `onApprove` doesn't care whether a person asked first or was picked from the menu.
 */
export function ServerSeats({
  seats,
  kindEndsAt,
  mine,
  requests = [],
  giveable = [],
  onAsk,
  onApprove,
  onDecline,
}: ServerSeatsProps) {
  // This `endsAt` is when the paid seats end, while `kindEndsAt` is when the server turns back,
  // and each has its own row. The word after the counts follows `paid`, not `held`: 1 of 5 reads
  // "1 of 5 seats given", and 0 of 1 reads "0 of 1 seat given".
  const { held, paid, chatOnly, chatOnlyCap, endsAt } = seats;
  return (
    <SettingsSection title="Seats" anchor="server-seats">
      <SettingRow
        label={`${held} of ${paid} ${paid === 1 ? 'seat' : 'seats'} given`}
        hint={`${chatOnly} of ${chatOnlyCap} chat-only places used. Each seat makes room for 5. Bots don't need one.`}
      >
        {giveable.length > 0 && (
          <DropdownMenu>
            <DropdownMenuTrigger render={<Button size="sm" variant="outline" />}>
              Give a seat
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end" className="max-h-80 max-w-80 overflow-y-auto">
              {giveable.map(({ id, name }) => (
                <DropdownMenuItem key={id} onSelect={() => onApprove(id, name)}>
                  <span className="truncate">{name}</span>
                </DropdownMenuItem>
              ))}
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </SettingRow>
      {endsAt !== undefined && (
        <SettingRow
          label={`The seats end on ${longDate(endsAt)}`}
          hint="Bots and building pause then, unless a billing admin goes on with the seats."
        />
      )}
      {mine && (
        <SettingRow label="Your seat" hint={kindEndsAt ? sayEnded(kindEndsAt) : sayMine(mine)}>
          {!mine.seat && !mine.seatAsked && !kindEndsAt && (
            <Button
              size="sm"
              variant="outline"
              data-agent-confirm="Asks the people who pay for a seat, as you"
              onClick={onAsk}
            >
              Ask for a seat
            </Button>
          )}
        </SettingRow>
      )}
      {requests.map(({ id, name, at }) => (
        <SettingRow key={id} label={`${name} asked for a seat`} hint={`On ${longDate(at)}`}>
          <span className="flex gap-2">
            <Button
              size="sm"
              variant="ghost"
              aria-label={`Turn down ${name}`}
              data-agent-confirm={`Refuses ${name} a seat`}
              onClick={() => onDecline(id)}
            >
              Turn down
            </Button>
            <Button
              size="sm"
              variant="outline"
              aria-label={`Give seat to ${name}`}
              onClick={() => onApprove(id, name)}
            >
              Give seat
            </Button>
          </span>
        </SettingRow>
      ))}
    </SettingsSection>
  );
}

/**
 * Tells where a person stands, with the strongest fact first: a seat, then an open request, then a
 * refusal. The order matters because several can be set together. Somebody who was turned down and
 * has asked again has both `seatAnswer` and `seatAsked`, and should read that the new request is
 * waiting. `ServerSeats` calls this only when there is no `kindEndsAt`.
 */
function sayMine({ seat, seatAsked, seatAnswer }: NonNullable<ServerSeatsProps['mine']>): string {
  if (seat) return 'You have a seat: you can ask bots, build and publish here.';
  // The same field hides the "Ask for a seat" button in `ServerSeats`, so the sentence and the
  // missing button agree.
  if (seatAsked) {
    return `You asked for a seat on ${longDate(seatAsked)}. A billing admin will answer.`;
  }
  // Only a refusal is worth telling. An answer that was a yes, with no seat held now, falls
  // through to the chat-only text.
  if (seatAnswer && !seatAnswer.ok) {
    return `Your request for a seat was turned down on ${longDate(seatAnswer.at)}. You can ask again.`;
  }
  return "You're chat-only: you can read, chat and join voice. Ask for a seat to use bots and build.";
}

/**
 * `seat` picks the label, the hint and the one button that fits, so only one of `onGive` and
 * `onTake` can be reached at a time.
 */
type MemberSeatProps = {
  readonly name: string;
  readonly seat: boolean;
  readonly onGive: () => void;
  readonly onTake: () => void;
};

/**
 * Keeps no state of its own: after a click the row changes only when the caller passes a new
 * `seat`.
 */
export const MemberSeat = ({ name, seat, onGive, onTake }: MemberSeatProps) => (
  <SettingsSection title="Seat">
    <SettingRow
      label={seat ? 'Has a seat' : 'Chat-only'}
      hint={
        seat
          ? `${name} can ask bots, build and publish. Taking the seat back ends it now; the bill drops at the next invoice.`
          : `${name} can read, chat and join voice.`
      }
    >
      {seat ? (
        <Button
          size="sm"
          variant="ghost"
          data-agent-confirm={`Takes ${name}'s seat back`}
          onClick={onTake}
        >
          Take back
        </Button>
      ) : (
        <Button size="sm" variant="outline" onClick={onGive}>
          Give seat
        </Button>
      )}
    </SettingRow>
  </SettingsSection>
);
