/**
 * What a window asks of the relay. `room` says for which call.
 *
 * ```
 * POST sessions               {replaces?} → {session}
 * POST sessions/<id>/send     {offer, tracks: [{mid, name}]} → {answer}
 * POST sessions/<id>/receive  {tracks: [{session, name}]} → {offer, mids}, null for what isn't there yet
 * POST sessions/<id>/answer   {answer}, to that offer
 * POST sessions/<id>/close    {offer} → {answer}
 * POST sessions/<id>/end
 * ```
 */
import { z } from 'zod';
import { type CallLines, requireRoom } from '#backend/local/calls/call-lines.ts';
import type { RelaySession } from '#backend/local/calls/relay/session.ts';
import { BadInput, notFound, signedOut } from '#backend/local/shared/refusal.ts';
import { json, readInput } from '#backend/local/web/answer.ts';
import type { Route } from '#backend/local/web/route.ts';

const text = z.string().min(1).max(200);
const description = z.string().max(200_000);
const some = <Each extends z.ZodType>(each: Each) => z.array(each).max(100);

const forms = {
  open: z.object({ replaces: text.optional() }),
  send: z.object({ offer: description, tracks: some(z.object({ mid: text, name: text })) }),
  receive: z.object({ tracks: some(z.object({ session: text, name: text })) }),
  answer: z.object({ answer: description }),
  close: z.object({ offer: description }),
};

/**
 * Input that is null or undefined counts as an empty object. That is enough for `open`, whose one
 * field is optional, while the other forms refuse it and their zod issues go out in a BadInput.
 */
function read<Form extends z.ZodType>(form: Form, input: unknown): z.output<Form> {
  const { success, data, error } = form.safeParse(input ?? {});
  if (!success) throw new BadInput(error.issues);
  return data;
}

// Most who start the backend never call anybody.
const openSession = async () =>
  (await import('#backend/local/calls/relay/session.ts')).openSession();

export const createRelayRoutes = (lines: CallLines): Route[] => [
  {
    method: 'GET',
    path: '/api/voice/sfu/generate-ice-servers',
    // On one machine nobody needs help to find the way.
    run: () => json({ iceServers: [] }),
  },
  {
    method: 'POST',
    path: '/api/voice/sfu/sessions',
    async run({ backend, me, session: login, request, url }) {
      if (!me || !login) throw signedOut();
      const { replaces } = read(forms.open, await readInput(request));
      const room = url.searchParams.get('room') ?? '';
      // Checked before the relay session exists, so that a refusal here leaves nothing to tidy up.
      requireRoom(backend, me._id, room);
      const relay = await openSession();
      // Until `lines.open` takes it over, the new relay session belongs to nobody, so a refusal in
      // between has to end it here.
      try {
        // Meanwhile they may have signed out, or lost the channel.
        if (!backend.tables.sessions.has(login)) throw signedOut();
        requireRoom(backend, me._id, room);
      } catch (failure) {
        // Without this its report timer would go on firing every second for a session that no
        // window knows of.
        relay.end();
        throw failure;
      }
      return json({ session: lines.open({ person_id: me._id, room, relay, login, replaces }) });
    },
  },
  {
    method: 'POST',
    path: '/api/voice/sfu/sessions/',
    async run({ me, request, rest, url }) {
      if (!me) throw signedOut();
      const input = await readInput(request);
      const room = url.searchParams.get('room') ?? '';
      // "abc/send" gives the id "abc" and the wish "send". A bare "abc" leaves the wish empty,
      // which matches nothing in `wishes` and ends as a page not found.
      const [id = '', wish = ''] = rest.split('/');
      // Comes before the line is required for the room, so leaving doesn't depend on that check.
      if (wish === 'end') {
        lines.leave(me._id, id);
        return json({});
      }
      const line = lines.require(me._id, room, id);
      const work = wishes[wish];
      if (!work) throw notFound('page');
      // The room is bound into the lookup here, so a wish can ask for a track by session and name
      // but not choose another room.
      return json(work(line.relay, input, (session, name) => lines.track(room, session, name)));
    },
  },
];

type Find = (session: string, name: string) => ReturnType<RelaySession['track']>;

const wishes: Record<string, (relay: RelaySession, input: unknown, find: Find) => object> = {
  send(relay, input) {
    const { offer, tracks } = read(forms.send, input);
    return { answer: relay.send(offer, tracks) };
  },

  receive(relay, input, find) {
    const { tracks } = read(forms.receive, input);
    // Gaps stay in `found` to keep the order of the request. If the second of three tracks is
    // missing, `there` holds two, the relay gives two mids such as r5 and r9, and the page gets
    // r5, null, r9.
    const found = tracks.map(({ session, name }) => find(session, name));
    const there = found.filter((track) => track !== undefined);
    // With nothing to offer the relay isn't touched: no line is added, and the page has no offer
    // to answer.
    if (!there.length) return { mids: found.map(() => null) };
    const { offer, mids } = relay.receive(there);
    return { offer, mids: found.map((track) => (track ? mids[there.indexOf(track)] : null)) };
  },

  answer(relay, input) {
    relay.answer(read(forms.answer, input).answer);
    return {};
  },

  close: (relay, input) => ({ answer: relay.close(read(forms.close, input).offer) }),
};
