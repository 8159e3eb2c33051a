/** Which of the questions in a project's chat shows: the card and its counter stand apart. */
import { useSyncExternalStore } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { createWatchers } from '#common/watchers.ts';
import { answers } from '#src/projects/questions/own-answers.ts';
import { isSkipped, skip, watchSkipped } from '#src/projects/questions/skipped.ts';
import { useProject } from '#src/projects/use-project.ts';
import { usePlace } from '#src/workspace/place.ts';

type Shown = { id?: string | undefined; direction: -1 | 0 | 1 };

const START: Shown = { direction: 0 };
const watchers = createWatchers();
const places = new Map<string, Shown>();

function show(groupId: string, next: Shown) {
  places.set(groupId, next);
  watchers.notify();
}

/** In one text: a store's answer has to stay the same until it says something else. */
const names = (questions: ProjectRecord[], fits: (question: ProjectRecord) => boolean) =>
  questions
    .filter(fits)
    .map(({ id }) => id)
    .join();

export function useCarousel(groupId: string) {
  const me = usePlace((place) => place.me?.id) ?? '';
  const pending = useProject(groupId, (project) => project.questions());
  const done = useSyncExternalStore(answers.subscribe, () => names(pending, answers.isDone));
  const skipped = useSyncExternalStore(watchSkipped, () =>
    names(pending, (question) => isSkipped(groupId, me, question)),
  );
  const { id, direction } = useSyncExternalStore(watchers.add, () => places.get(groupId) ?? START);

  const questions = pending.filter((one) => !done.includes(one.id) && !skipped.includes(one.id));
  const found = questions.findIndex((question) => question.id === id);
  const position = Math.max(found, 0);
  const question = questions[position];

  /** Once the one that shows is gone, the one after it stands there, or else the one before. */
  function pass() {
    const next = questions[position + 1] ?? questions[position - 1];
    show(groupId, { id: next?.id, direction: 0 });
  }

  return {
    question,
    position,
    count: questions.length,
    direction: found < 0 ? 0 : direction,
    /** The person went there themselves. */
    own: found >= 0,
    pass,

    move(step: -1 | 1) {
      const { length } = questions;
      if (length < 2) return;
      const next = questions[(position + step + length) % length];
      show(groupId, { id: next?.id, direction: step });
    },

    skip() {
      if (!question) return;
      pass();
      skip(groupId, me, question);
    },
  };
}
