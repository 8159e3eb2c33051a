import { expect, test, vi } from 'vitest';
import { profileIn } from '#app/platform/chromium/profile.ts';

test.each([
  { disk: 'with room', free: 1e9, memory: '/run/user/1', profile: '/data/chromium' },
  { disk: 'that is full', free: 0, memory: '/run/user/1', profile: '/run/user/1/plenora/data' },
  { disk: 'that is all there is', free: 0, memory: '', profile: '/data/chromium' },
])('on a disk $disk the profile is in $profile', ({ free, memory, profile }) => {
  vi.stubEnv('XDG_RUNTIME_DIR', memory);
  expect(profileIn('/data', free)).toBe(profile);
  vi.unstubAllEnvs();
});
