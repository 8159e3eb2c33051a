/** The kind of the open server, and who has a seat in it. */

import type { SeatPlan, SeatQuote } from '#backend/records/billing.ts';
import { shownName } from '#backend/records/person.ts';
import { openPaymentPage, returnUrl } from '#src/billing/payment-page.ts';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { usePlace } from '#src/workspace/place.ts';
import { isManager, type OpenServer, type Place } from '#src/workspace/place-store.ts';
import type { SettingsSection } from '#src/workspace/regions.ts';
import {
  MemberSeat as MemberSeatView,
  ServerBusiness,
  ServerSeats,
} from '#storybook/src/components/app/billing/server-seats.tsx';
import { useGiveSeat } from '#storybook/src/components/app/billing/use-give-seat.tsx';

/**
 * `me` is checked first, so nobody counts as the owner before the person is known.
 */
const isOwner = ({ server, me }: Place) => !!me && server?.owner_id === me.id;

/**
 * The owner may pay on any kind of server, but the `billing_admin` role counts only while the
 * server is a business one. Somebody who isn't among the members has no roles, and gets false
 * unless they own it.
 */
function isBillingAdmin(place: Place): boolean {
  const { server, me } = place;
  const roles = server?.members.find(({ id }) => id === me?.id)?.roles;
  return isOwner(place) || (server?.kind === 'business' && !!roles?.includes('billing_admin'));
}

/** Nobody gives seats once they have ended. */
const managesSeats = (place: Place): boolean =>
  place.server?.kind === 'business' && place.server.kind_ends_at === null && isBillingAdmin(place);

function Business() {
  const server = usePlace((place) => place.server);
  const canPay = usePlace(isBillingAdmin);
  if (!server) return null;
  const { _id: serverId, kind, kind_ends_at, visibility } = server;

  // Opens a page only if the answer has a url. Nothing is changed here by hand: the kind on show
  // comes from the open server in the place store.
  async function pay(plan: SeatPlan) {
    const call = rpc.seats.checkout({ serverId, plan, returnUrl: returnUrl() });
    const answer = await attempt(call, "Couldn't open the payment page.");
    if (answer?.url) openPaymentPage(answer.url);
  }

  return (
    <ServerBusiness
      kind={kind}
      endsAt={kind_ends_at ?? undefined}
      isPublic={visibility === 'public'}
      canPay={canPay}
      onPay={(plan) => void pay(plan)}
    />
  );
}

/**
 * An owner finds this on a server of any kind, so that they can change it. On a business server
 * managers find it too; a billing admin who is neither owner nor manager does so only once an end
 * is set, when there is something to renew.
 */
export const business: SettingsSection = {
  page: 'server',
  View: Business,
  // Others find nothing here that they could do.
  applies: (place) =>
    isOwner(place) ||
    (place.server?.kind === 'business' &&
      (isManager(place) || (isBillingAdmin(place) && place.server.kind_ends_at !== null))),
  rows: [
    {
      anchor: 'server-kind',
      label: 'Server kind',
      keywords: 'business community seats billing pay',
    },
  ],
};

/**
 * The seat actions that the three views below share. The caller has to render `element` as well,
 * since it belongs to the giving that `onApprove` opens. Failures are handled by `attempt`, so the
 * handlers can drop their promises.
 */
function useSeatSteps(serverId: string) {
  const { openGive, element } = useGiveSeat({
    quote: (memberId) => attempt(rpc.seats.quote({ serverId, memberId })),
    // Sends back the number of seats that the person was quoted, so the backend knows which offer
    // was accepted. A quote without a charge sends null, which differs from a quote of 0 seats.
    async give(memberId, quote: SeatQuote) {
      await attempt(
        rpc.seats.give({ serverId, memberId, quoted: quote.charge?.seats ?? null }),
        "Couldn't give the seat.",
      );
    },
  });
  return {
    element,
    // Serves both for answering a request and for giving a seat unasked, as both go through the
    // same quote.
    onApprove: (id: string, name: string) => void openGive(id, name),
    onAsk: () => void attempt(rpc.seats.ask({ serverId }), "Couldn't ask for a seat."),
    onDecline: (memberId: string) =>
      void attempt(rpc.seats.decline({ serverId, memberId }), "Couldn't answer the request."),
  };
}

/**
 * Filters and maps in one pass: a member who hasn't asked adds an empty list, which `flatMap`
 * drops. Of three members with one request, one entry is left.
 */
const requestsIn = ({ members }: OpenServer) =>
  members.flatMap((member) =>
    member.seatAsked ? [{ id: member.id, name: shownName(member), at: member.seatAsked }] : [],
  );

/** On the people's page: one's own seat, and what others ask for. */
function OwnSeat() {
  const server = usePlace((place) => place.server);
  const me = usePlace((place) => place.me?.id);
  // Everyone sees their own seat, but the requests of others are handed on only to those who can
  // answer them.
  const manages = usePlace(managesSeats);
  // Called before the early return, because React needs the same hooks in the same order at every
  // render. The fallback id covers renders without a server.
  const { element, ...steps } = useSeatSteps(server?._id ?? '');
  if (!server?.seats) return null;
  return (
    <>
      <ServerSeats
        seats={server.seats}
        kindEndsAt={server.kind_ends_at ?? undefined}
        mine={server.members.find(({ id }) => id === me)}
        requests={manages ? requestsIn(server) : []}
        {...steps}
      />
      {element}
    </>
  );
}

export const ownSeat: SettingsSection = {
  page: 'server-people',
  View: OwnSeat,
  // The same condition as in the view, so the section isn't listed where it would come out empty.
  applies: ({ server }) => !!server?.seats,
  rows: [{ anchor: 'server-seats', label: 'Seats', keywords: 'ask give business chat-only' }],
};

/** Above the server's wallet: whoever pays for seats gives them. */
export function GivenSeats() {
  const server = usePlace((place) => place.server);
  const manages = usePlace(managesSeats);
  const { element, ...steps } = useSeatSteps(server?._id ?? '');
  // Unlike `OwnSeat`, this shows nothing to those who don't manage seats. It passes no seat of
  // one's own, but adds the members without a seat, to whom one can be given unasked.
  if (!server?.seats || !manages) return null;
  return (
    <>
      <ServerSeats
        seats={server.seats}
        requests={requestsIn(server)}
        giveable={server.members
          .filter(({ seat }) => !seat)
          .map((member) => ({ id: member.id, name: shownName(member) }))}
        {...steps}
      />
      {element}
    </>
  );
}

/** On the page of one member. */
export function MemberSeat({ id }: { id: string }) {
  const serverId = usePlace((place) => place.server?._id) ?? '';
  // Looked up in the open server at each change, so a seat given or taken shows here, and a member
  // who leaves makes the section go away.
  const member = usePlace((place) => place.server?.members.find((each) => each.id === id));
  const manages = usePlace(managesSeats);
  // Giving goes through the quote, as it may cost something. Taking a seat back needs none and
  // calls the backend directly.
  const { element, onApprove } = useSeatSteps(serverId);
  if (!member || !manages) return null;
  return (
    <>
      <MemberSeatView
        name={shownName(member)}
        seat={member.seat}
        onGive={() => onApprove(id, shownName(member))}
        onTake={() =>
          void attempt(rpc.seats.take({ serverId, memberId: id }), "Couldn't take the seat back.")
        }
      />
      {element}
    </>
  );
}
