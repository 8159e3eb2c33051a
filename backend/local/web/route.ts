import type { Answer, Visit } from '#backend/local/web/answer.ts';

export type Route = {
  method: 'GET' | 'POST';
  /** One that ends in "/" takes everything below it. */
  path: string;
  run: (visit: Visit) => Answer | Promise<Answer>;
};
