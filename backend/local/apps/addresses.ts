import type { Backend } from '#backend/local/shared/backend.ts';

const HOST = /^([a-z0-9-]+)\.apps\.localhost(?::\d+)?$/;

/** Each app has an origin of its own, so that none reads what was entered in another. */
export function appUrl({ address }: Pick<Backend, 'address'>, id: string): string {
  return `http://${id}.apps.localhost:${new URL(address()).port}/`;
}

/** The app that a host name stands for. */
export const appOfHost = (host = ''): string | undefined => HOST.exec(host)?.[1];
