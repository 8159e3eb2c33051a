/*
 * Gives `tooOld` lines such as `git --version` prints, on both sides of 2.28.
 */
import { expect, test } from 'vitest';
import { tooOld } from '#backend/local/github/run-git.ts';

// 1.30 is too old although 30 is above 28: minor numbers count only after major 2.
test.each([
  { said: 'git version 2.25.1\n', found: '2.25' },
  { said: 'git version 1.30.0', found: '1.30' },
  { said: 'git version 2.28.0', found: undefined },
  { said: 'git version 2.39.5 (Apple Git-154)', found: undefined },
  { said: 'git version 3.0.0', found: undefined },
])('of "$said" too old is: $found', ({ said, found }) => {
  const problem = tooOld(said);
  if (found) expect(problem).toContain(`this is ${found}.`);
  else expect(problem).toBeUndefined();
});
