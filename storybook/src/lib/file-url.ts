import { resolveAddress } from '#storybook/src/lib/backend-address.ts';

/** Where a file is downloaded under its own name; empty while it has no address. */
export function fileUrl(address: string, name: string): string {
  const url = address && resolveAddress(address);
  if (!url) return '';
  url.searchParams.set('name', name);
  return url.href;
}
