/** One act in a server's log, with the names that everything had then. */
export type AuditRecord = {
  id: string;
  /** Epoch milliseconds. */
  at: number;
  /** What kind of act; a newer backend may send kinds that the client doesn't know. */
  kind: string;
  by: string;
  byId: string;
  /** On whose behalf. */
  forName?: string;
  targetName?: string;
  targetId?: string;
  mod?: { action: string; target?: string; minutes?: number; role?: string; on?: boolean };
  /** What only acts of this kind have. */
  detail?: Record<string, unknown>;
};
