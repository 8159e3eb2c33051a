/** Why somebody reports a message or a person, and the words for it. */
export const REPORT_REASONS = [
  ['spam', 'Spam'],
  ['harassment', 'Harassment or bullying'],
  ['hate', 'Hate'],
  ['violence', 'Violence or threats'],
  ['sexual', 'Sexual content'],
  ['self_harm', 'Self-harm'],
  ['illegal', 'Something illegal'],
  ['other', 'Something else'],
] as const;

export type ReportReason = (typeof REPORT_REASONS)[number][0];

/** What a moderator has done about a report. */
export const REPORT_ACTIONS = ['deleted', 'timed_out', 'kicked', 'banned', 'dismissed'] as const;

export type ReportAction = (typeof REPORT_ACTIONS)[number];

/** An open report, as a server's moderators read it. */
export type ServerReport = {
  id: string;
  target: {
    id: string;
    name: string;
    /** Bots and people who have left can't be timed out. */
    kind: 'member' | 'gone' | 'bot';
  };
  reporter: { name: string };
  reason: ReportReason;
  note?: string;
  at: number;
  messageId?: string;
  /** What the message said when it was reported. It may be gone by now. */
  snapshot?: { text: string; files: string[] };
};
