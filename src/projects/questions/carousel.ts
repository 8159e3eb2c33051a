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

export function useCarousel(groupId: string) {
  const me = usePlace((place) => place.me?.id) ?? '';
  const pending = useProject(groupId, (project) => project.questions());
  const isLeft = (question: ProjectRecord) =>
    !answers.isDone(question) && !isSkipped(groupId, me, question);
  const left = () =>
    pending
      .filter(isLeft)
      .map(({ id }) => id)
      .join();
  useSyncExternalStore(watchSkipped, left);
  useSyncExternalStore(answers.subscribe, left);
  const { id, direction } = useSyncExternalStore(watchers.add, () => places.get(groupId) ?? START);

  const questions = pending.filter(isLeft);
  const found = questions.findIndex((question) => question.id === id);
  const position = Math.max(found, 0);
  const question = questions[position];

  return {
    question,
    position,
    count: questions.length,
    direction: found < 0 ? 0 : direction,

    move(step: -1 | 1) {
      const { length } = questions;
      if (length < 2) return;
      const next = questions[(position + step + length) % length];
      show(groupId, { id: next?.id, direction: step });
    },

    /** Once the one that shows is gone, the one after it stands there, or else the one before. */
    pass() {
      const next = questions[position + 1] ?? questions[position - 1];
      show(groupId, { id: next?.id, direction: 0 });
    },

    skip() {
      if (!question) return;
      this.pass();
      skip(groupId, me, question);
    },
  };
}
