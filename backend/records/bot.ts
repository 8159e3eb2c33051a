/** A bot of a room. */
export type RoomBot = {
  id: string;
  name: string;
  face?: string;
  /** The channel or thread it lives in. */
  channel_id: string;
  home?: string;
  /** Further channels it works in. */
  groups?: string[];
  teammate?: boolean;
  worker?: 'coordinator' | 'thread';
  /** Its maker. */
  by_id: string;
  by: string;
  prompt: string;
  task?: string;
  paused: boolean;
  canEditModel: boolean;
};
