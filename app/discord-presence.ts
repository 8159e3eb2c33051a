/** Shows on the person's Discord profile where they are in the app. */
import type { Platform } from '#app/platform/platform.ts';
import type { ShellActivity } from '#app/stores/shell.store.ts';
import type { Release } from '#common/releases.ts';
import { type Rpc, RpcError } from '#realtime/rpc.ts';

/** Discord takes no more changes than that. */
const MIN_GAP_MS = 4_000;
/**
 * The wait after a failed login or a lost connection before Discord is tried again.
 */
const RETRY_MS = 60_000;
const INVITE_MS = 3 * 24 * 60 * 60 * 1000;

export type DiscordActivity = ReturnType<typeof discordActivity>;

/** The Discord program of this machine, logged in to. */
type DiscordClient = {
  /** Null clears what is shown. */
  setActivity(activity: DiscordActivity | null): Promise<void>;
};
/**
 * Rejects when there is nobody to log in to. The callback tells of the end of a login that had
 * succeeded.
 */
export type DiscordLogin = (disconnected: () => void) => Promise<DiscordClient>;
export type ShowOnDiscord = ReturnType<typeof createDiscordPresence>;

export function createDiscordPresence(
  time: Platform['time'],
  rpc: Rpc,
  backend: string,
  logIn: DiscordLogin,
) {
  // Holds promises, not finished links, so that a second push during a request shares it instead
  // of making another invite.
  const invites = new Map<string, Promise<string | undefined>>();
  let wanted: ShellActivity | null = null;
  /** The activity last sent, as JSON. */
  let sent = 'null';
  // Makes the first wait come out as zero.
  let sentAt = Number.NEGATIVE_INFINITY;
  let client: DiscordClient | undefined;
  /** A login is under way, or Discord went away not long ago. */
  let mustWait = false;
  let cancelPush: Release = () => {};

  async function connect() {
    // Without this, every change of place during a login or the minute after a failure would start
    // one more login.
    if (mustWait) return;
    mustWait = true;
    try {
      client = await logIn(retryLater);
      mustWait = false;
      // No activity has this as its JSON, so the next push differs from it and is sent, even if
      // the same activity was sent to an earlier client.
      sent = 'unknown';
      schedule();
    } catch {
      // As a rule Discord isn't running.
      retryLater();
    }
  }

  function retryLater() {
    client = undefined;
    mustWait = true;
    time.after(RETRY_MS, () => {
      mustWait = false;
      // If nothing is wanted by then, the next activity starts the login instead.
      if (wanted) connect();
    });
  }

  function schedule() {
    cancelPush();
    // With the last sending at 10,000 and the time at 11,500, the push comes in 2,500 ms. Later
    // changes replace the push without moving that moment, so a steady stream of them can't put it
    // off forever.
    cancelPush = time.after(Math.max(0, sentAt + MIN_GAP_MS - time.now()), push);
  }

  async function push() {
    const activity = wanted;
    const next = JSON.stringify(activity);
    if (!client || next === sent) return;
    // Set before anything is awaited, so that another push of the same activity meanwhile stops at
    // the check above.
    sent = next;
    sentAt = time.now();
    try {
      const invite = activity?.serverId ? await inviteTo(activity.serverId) : undefined;
      // Waiting for the invite may have taken a while. If the person has moved on, this activity
      // is skipped and the newer one gets its own push; the client may be gone by now, too.
      if (JSON.stringify(wanted) !== next) schedule();
      else await client?.setActivity(activity && discordActivity(activity, invite, backend));
    } catch (error) {
      console.error('[discord] could not set activity', error);
      sent = 'unknown';
    }
  }

  /** An invite that was made or refused is kept for a while; one without an answer is not. */
  function inviteTo(serverId: string) {
    const kept = invites.get(serverId);
    if (kept) return kept;
    const forget = () => invites.delete(serverId);
    const invite = rpc.invites.create({ serverId }).then(
      (code) => `${backend}/i/${code}`,
      (error) => {
        // A 403 is an answer and stays, as undefined, until the time is up. A 503 or a broken
        // connection is forgotten, so the next push that needs an invite asks again.
        const refused = error instanceof RpcError && error.status < 500;
        if (!refused) forget();
        return undefined;
      },
    );
    invites.set(serverId, invite);
    time.after(INVITE_MS, forget);
    return invite;
  }

  /** `invite`: people may join from there. */
  return (activity: ShellActivity | null, invite: boolean) => {
    // Leaving the id out of the copy stops the invite, and as it also changes the JSON, switching
    // the setting counts as a change to send.
    wanted = activity && { ...activity, serverId: invite ? activity.serverId : undefined };
    if (client) schedule();
    else if (wanted) connect();
  };
}

/**
 * The ellipsis is part of the length: "abcdef" cut to 4 is "abc…".
 */
const cut = (text: string, length: number) =>
  text.length > length ? `${text.slice(0, length - 1)}…` : text;

const secure = (address: string | undefined) =>
  address?.startsWith('https://') ? address : undefined;

function detailsOf({ kind, server, channel }: ShellActivity) {
  // Voice channels go without the "#". Without a channel this is undefined, which selects the
  // general wording below.
  const where = channel && (kind === 'voice' ? channel : `#${channel}`);
  switch (kind) {
    case 'voice':
      return server && where ? `In voice in ${where}` : 'In a call';
    case 'project':
      return channel ? `Building ${channel}` : 'Building a project';
    case 'forum':
      return where ? `Reading ${where}` : 'Reading a forum';
    case 'dm':
      return 'Messaging a friend';
    case 'home':
      return 'Hanging out';
    case 'text':
      return where ? `Chatting in ${where}` : 'Chatting';
  }
}

/** The record that Discord shows. */
export function discordActivity(
  activity: ShellActivity,
  link: string | undefined,
  backend: string,
) {
  const { kind, server, since } = activity;
  const icon = secure(activity.icon);
  const invite = secure(link);
  // Without a server this text would make no sense, but the button that uses it is then left out.
  const join = kind === 'voice' ? 'Hop in the call' : cut(`Join ${server}`, 32);
  return {
    details: cut(detailsOf(activity), 128),
    ...(server && kind !== 'dm' && { state: cut(`in ${server}`, 128) }),
    startTimestamp: since,
    ...(icon && { largeImageKey: icon, largeImageText: server ?? 'Plenora' }),
    buttons: [
      ...(invite && server ? [{ label: join, url: invite }] : []),
      { label: 'Get Plenora', url: `${backend}/download` },
    ],
    ...(invite && { detailsUrl: invite }),
    instance: false,
  };
}
