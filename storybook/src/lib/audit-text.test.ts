/*
 * Pins the wording of audit records and the exact bytes of the table made from them. A helper
 * fills in a plain moderation record, and each row overrides only what its sentence depends on.
 * The rows also cover missing minutes, unknown actions and unknown kinds, which still have to read
 * as something.
 */
import { expect, test } from 'vitest';
import type { AuditRecord } from '#backend/records/audit.ts';
import { auditCsv, auditLine } from '#storybook/src/lib/audit-text.ts';

/**
 * `rest` is spread last, so a row can replace the kind as well. Months count from 0 in `Date.UTC`,
 * so the 2 is March.
 */
const record = (rest: Partial<AuditRecord>): AuditRecord => ({
  id: 'a1',
  at: Date.UTC(2026, 2, 10, 9, 5, 1, 20),
  kind: 'moderation',
  by: 'Ada',
  byId: 'u1',
  ...rest,
});

// Names and role details come from `mod` in some rows and from `targetName` and `detail` in
// others, as `auditLine` reads both.
test.each<[Partial<AuditRecord>, string]>([
  [{ mod: { action: 'kicked', target: 'Bob' } }, 'removed Bob'],
  [{ mod: { action: 'timeout' } }, 'timed out someone for some minutes'],
  [{ mod: { action: 'timeout', minutes: 5 }, targetName: 'Bob' }, 'timed out Bob for 5 minutes'],
  [{ mod: { action: 'frozen' }, targetName: 'Bob' }, 'moderation: Bob'],
  [{ kind: 'role', mod: { action: 'admin', target: 'Bob' } }, 'made Bob an admin'],
  [
    { kind: 'role', targetName: 'Bob', detail: { on: true, role: 'billing_admin' } },
    'gave Bob the billing admin role',
  ],
  [
    { kind: 'role', mod: { action: 'role', target: 'Bob', role: 'mod', on: false } },
    'took the mod role from Bob',
  ],
  [
    { kind: 'permission', targetName: 'Bob', detail: { on: true, permission: 'can_ban' } },
    'gave Bob the "can ban" permission',
  ],
  [{ kind: 'channel_access', targetName: 'dev', detail: { private: true } }, 'made #dev private'],
  [{ kind: 'invite', detail: { revoked: 'all', count: 3 } }, 'revoked every invite link (3)'],
  [{ kind: 'invite', detail: { revoked: 'x7' } }, 'revoked the invite link x7'],
  [{ kind: 'joins', detail: { paused: true, hours: 2 } }, 'paused joins for 2 hours'],
  [{ kind: 'joins' }, 'turned joins back on'],
  [{ kind: 'email_domain', targetName: 'a.test' }, 'stopped limiting joins to emails at a.test'],
  [{ kind: 'publish', targetName: 'App', detail: { step: 'refused' } }, 'refused a publish by App'],
  [{ kind: 'new_thing' }, 'new thing'],
])('%o reads "%s"', (rest, line) => {
  expect(auditLine(record(rest))).toBe(line);
});

test('the table keeps names from running as formulas or breaking its cells', () => {
  const header = 'time_utc,kind,by,by_id,for,target,target_id,what,detail\r\n';
  expect(auditCsv([])).toBe(header);

  // The target begins with "=" and gets an apostrophe, while "banned =1+1" stays as it is, because
  // only the first character of a cell counts.
  const ban = { action: 'banned', target: '=1+1' };
  const csv = auditCsv([record({ by: 'Ada, "A"', mod: ban, detail: { a: 1, b: 2 } })]);
  expect(csv).toBe(
    `${header}2026-03-10T09:05:01.020Z,moderation,"Ada, ""A""",u1,,'=1+1,,banned =1+1,"{""a"":1,""b"":2}"\r\n`,
  );
});
