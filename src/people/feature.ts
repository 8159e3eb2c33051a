import { PeopleHere } from '#src/people/people-here.tsx';
import type { Feature } from '#src/workspace/regions.ts';

export const people: Feature = {
  contexts: { people: PeopleHere },
};
