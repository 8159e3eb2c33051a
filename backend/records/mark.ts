/** The icon and colour that a person picked for a channel, group, thread or server. */
export type MarkRecord = { icon: string | null; color: string | null };

/** Without either, a place has no mark of its own. */
export const markOf = ({ icon, color }: MarkRecord): MarkRecord | null =>
  icon || color ? { icon, color } : null;
