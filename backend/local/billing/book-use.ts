/*
 * Books a use against the wallet that pays for it. Credits are drawn first; what they don't cover
 * becomes a debt where the wallet may owe, and is cut from the recorded use elsewhere. The top-up
 * comes after the entry is written, since it goes by the new balance.
 */
import { topUp } from '#backend/local/billing/book-top-ups.ts';
import { drawing, sumOf } from '#backend/local/billing/credits.ts';
import { costOf, type Use } from '#backend/local/billing/ledger.ts';
import { ownUse } from '#backend/local/billing/own-use.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { Tables } from '#backend/local/tables.ts';
import type { BotReply } from '#backend/records/bot-reply.ts';

const LOW_SHARE = 0.2;

/**
 * Takes what was used out of the wallet that pays for it. A person's never owes: what goes beyond
 * costs nothing. Answers whether their credits ran low by it.
 */
export function bookUse(backend: Backend, id: string, use: Use): BotReply['crossed'] {
  const { tables, now } = backend;
  const { ledger } = tables;
  const { wallet } = use;
  const before = ledger.balance(wallet);
  const lines = drawing(ledger, wallet, costOf(use));
  const drawn = -sumOf(lines);
  // With a cost of 23 and 20 in the wallet, 20 are drawn and 3 are missing.
  const missing = costOf(use) - drawn;
  const owes = missing > 0 && use.turns > 0 && mayOwe(tables, wallet);
  if (owes) lines.push({ wallet, credit: null, micros: -missing });
  const charged = owes ? use : upTo(use, drawn);
  ledger.set(id, { id, at: now(), kind: 'use', by_id: use.asker_id ?? '', lines, use: charged });
  topUp(backend, wallet);
  return crossedBy(backend, wallet, before);
}

/** People don't, nor does what is gone by now. */
function mayOwe({ servers, bots, channels }: Tables, wallet: string): boolean {
  const [, kind, id = ''] = /^(server|bot|project):(.+)$/s.exec(wallet) ?? [];
  if (kind === 'bot') return !!bots.get(id)?.room;
  return kind === 'server' ? servers.has(id) : kind === 'project' && channels.has(id);
}

/**
 * Fills ai first, then sandbox, then hosting: 5 paid towards 4, 3 and 2 give 4, 1 and 0.
 */
function upTo(use: Use, micros: number): Use {
  const ai = Math.min(use.ai, micros);
  const sandbox = Math.min(use.sandbox, micros - ai);
  return { ...use, ai, sandbox, hosting: micros - ai - sandbox };
}

function crossedBy(backend: Backend, wallet: string, before: number): BotReply['crossed'] {
  const payer = /^person:(.+)$/s.exec(wallet)?.[1];
  const after = backend.tables.ledger.balance(wallet);
  if (payer === undefined || after >= before) return;
  if (after <= 0) return { payer, credits: true };
  // With 0.30 left and 1.70 used, the mark is 0.40. Only the use that crosses it reports, not one
  // that starts below.
  const low = (after + ownUse(backend, payer).used) * LOW_SHARE;
  return before > low && after <= low ? { payer, low: true } : undefined;
}
