import type { ProjectRecord } from '#backend/records/project.ts';

const IN_URL = [/\/pull\/(\d+)(?:[/?#]|$)/, /\/(\d+)$/];

/** A pull request's number, as far as its address or its key tells. */
export function pullNumber({ url = '', key }: Pick<ProjectRecord, 'url' | 'key'>) {
  const found = IN_URL.map((pattern) => pattern.exec(url)).find(Boolean) ?? /(\d+)$/.exec(key);
  return found?.[1];
}
