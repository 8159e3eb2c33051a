import type { Backend } from '#backend/local/shared/backend.ts';

/**
 * Tells whoever runs the backend, once what it is about is saved. There is no page for them: it
 * stands where the mails do.
 */
export function tellOperators({ records, mail }: Backend, text: string) {
  records.onceSaved(() => mail('the operators', text));
}
