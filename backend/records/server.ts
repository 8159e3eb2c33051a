import type { PermissionName } from '#backend/permission-names/index.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';
import type { GithubOrg } from '#backend/records/github.ts';
import type { MarkRecord } from '#backend/records/mark.ts';
import type { PersonRecord } from '#backend/records/person.ts';

export type ServerRecord = {
  _id: string;
  name: string;
  owner_id: string;
  kind: 'community' | 'business';
  /** When a business server turns back into a community, in epoch milliseconds. */
  kind_ends_at: number | null;
  visibility: 'private' | 'public';
  /** The server is offered to another member until then. */
  transfer: { to: string; expiresAt: number } | null;
  icon: string | null;
  banner: string | null;
  mark: MarkRecord | null;
  /** Shut by the service: nobody can open it or post in it. */
  closed: boolean;
  /** What its repositories come from, for those who look after them. */
  github_org?: GithubOrg;
};

export type MemberRecord = PersonRecord & {
  role: 'owner' | 'admin' | 'member';
  roles: MemberRole[];
  /** They can't write until then, in epoch milliseconds. */
  timeout: number | null;
  isGuest: boolean;
  joined: number;
  seat: boolean;
  /** When they asked for a seat. */
  seatAsked: number | null;
  seatAnswer: { ok: boolean; at: number } | null;
};

export type MemberRole = 'moderator' | 'billing_admin';

export type BotRole = 'admin' | 'moderator';

/** A server as somebody sees who is in it. */
export type ServerDetail = {
  server: ServerRecord;
  channels: ChannelRecord[];
  members: MemberRecord[];
  /** What the asking person may do there. Opening a server to the public can't be granted. */
  can: (PermissionName | 'can_set_visibility')[];
  description: string;
  rules: string;
  /** Whether the directory shows it, or somebody has asked for that. */
  listing: 'listed' | 'asked' | null;
  /** Nobody new comes in until then, in epoch milliseconds. */
  joins_paused_until: number | null;
  /** Of a business server; null for a community. */
  seats: SeatCounts | null;
};

export type SeatCounts = {
  /** How many are given, and how many paid for. */
  held: number;
  paid: number;
  /** Who has none only talks. How many do, and how many may. */
  chatOnly: number;
  chatOnlyCap: number;
  /** They aren't paid for any longer than that, in epoch milliseconds. */
  endsAt?: number;
};

/** A public server as it shows to people who haven't joined: never who is in it. */
export type PublicServer = {
  id: string;
  name: string;
  icon: string | null;
  description: string;
  rules: string;
  /** How many there are. */
  members: number;
  online: number;
};

/** A permission that a role, a person or a bot was given. */
export type PermissionGrant = {
  permission: PermissionName;
  /** "user:<person or bot>" or "server:<server>#<role>" */
  subject: string;
  /** Who gave it, by their name. */
  by?: string;
  at?: number;
};

/** What a role gains and loses when a server opens to the public, or closes. */
export type VisibilityChange = Record<
  'member' | 'moderator',
  { on: PermissionName[]; off: PermissionName[] }
>;

/** An invite that still lets people in. */
export type ServerInvite = {
  code: string;
  by: string;
  /** Null for no end. */
  expiresAt: number | null;
  /** Null for no limit. */
  maxUses: number | null;
  uses: number;
};

export type EmailDomains = {
  business: boolean;
  domains: string[];
  /** That of the person's own verified address. */
  own?: string;
  /** Who is here without a verified address at any of them. */
  outside: { name: string }[];
};

export type BanRecord = { id: string; name: string; reason?: string };
