import type { PermissionName } from '#backend/permission-names/index.ts';
import type { ChannelRecord } from '#backend/records/channel.ts';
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

/** A server as somebody sees who is in it. */
export type ServerDetail = {
  server: ServerRecord;
  channels: ChannelRecord[];
  members: MemberRecord[];
  /** What the asking person may do there. Opening a server to the public can't be granted. */
  can: (PermissionName | 'can_set_visibility')[];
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

export type BanRecord = { id: string; name: string; reason?: string };
