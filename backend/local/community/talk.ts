import type { Resident } from '#backend/local/community/people.ts';
import type { ReplyPart } from '#backend/records/bot-reply.ts';
import type { ChannelType } from '#backend/records/channel.ts';
import type { MessageKind } from '#backend/records/message.ts';

export type Settlement = {
  name: string;
  description: string;
  rules: string;
  /** New accounts are members from the start; otherwise the directory shows it. */
  forEverybody: boolean;
  owner: Resident;
  admin?: Resident;
  moderator?: Resident;
  members: Resident[];
  talks: Talk[];
};

export type Talk = {
  name: string;
  type: ChannelType;
  topic?: string;
  category?: string;
  tags?: string[];
  /** Only for the people who run the place. */
  private?: boolean;
  lines?: Line[];
};

/** What was said before anybody new came in. Lines are counted from 0 in their channel. */
export type Line = {
  by: Resident | 'pip';
  /** How many minutes ago. */
  ago: number;
  text?: string;
  /** The line that this one answers. */
  answers?: number;
  reactions?: Record<string, Resident[]>;
  pinned?: boolean;
  edited?: boolean;
  /** Shows the one picture of the community. */
  picture?: boolean;
  poll?: { answers: string[]; votes: Partial<Record<Resident, number>> };
  /** Passes on a line of a channel further up. */
  forwards?: { channel: string; line: number };
  /** In place of words, a line of the house: one about a pin names the pinned line. */
  event?: Exclude<MessageKind, { kind: 'text' | 'bot' | 'pinned' }>;
  pins?: number;
  /** What a bot did on the way. */
  steps?: ReplyPart[];
  /** What was said in the thread that starts here; its name comes first. */
  thread?: { title: string; tags?: string[]; lines: Line[] };
};
