/** The icon and colour that a person picked for a channel, group, thread or server. */
export type MarkRecord = { icon: string | null; color: string | null };
