/** A project as this window knows it: the backend's answer, with what was changed here laid over it. */
import type { Project } from '#backend/records/project.ts';
import { createReleases, type Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';
import type { Clock } from '#realtime/clock.ts';
import { keepEqual } from '#realtime/keep-equal.ts';
import type { Query } from '#realtime/query-store.ts';
import type { createTicketChanges } from '#src/projects/changes/ticket-changes.ts';
import { type ProjectView, viewProject } from '#src/projects/project-view.ts';

type ProjectSources = {
  query: Query<Project | null>;
  changes: Pick<ReturnType<typeof createTicketChanges>, 'subscribe' | 'version' | 'lay'>;
  /** That of its channel. */
  name: { get(): string; watch(notify: () => void): Release };
  /** It holds the cards that belong to no project. */
  isLoose(): boolean;
  clock: Clock;
  /** Nobody watches any more. */
  onIdle?(): void;
};

/** Each picture of a large project takes some milliseconds, and hundreds of its tickets may change at once. */
const REST_MS = 100;

export type ProjectStore = ReturnType<typeof createProjectStore>;

export function createProjectStore(sources: ProjectSources) {
  const { query, changes, name, isLoose, clock, onIdle } = sources;
  const watchers = createWatchers();
  let watching: Release | undefined;
  let seen: unknown[] = [];
  let data: Project | null | undefined;
  let view: ProjectView = viewProject({}, '');
  let told = view;
  let cancelRest: Release | undefined;
  let isLate = false;

  /** The same view until something in it changes. */
  function get(): ProjectView {
    const answer = query.getSnapshot();
    const now = [answer.data, answer.error, changes.version(), name.get()];
    if (now.some((part, index) => part !== seen[index])) {
      const called = name.get();
      seen = now;
      data = keepEqual(data, answer.data && withChanges(answer.data));
      const isSame = data === view.data && answer.error === view.error && called === view.name;
      if (!isSame)
        view = viewProject({ data, error: answer.error, isLoose: isLoose() }, called, view);
    }
    return view;
  }

  const withChanges = (project: Project): Project => ({
    ...project,
    records: project.records.map(changes.lay),
  });

  function look() {
    if (get() === told) return;
    told = view;
    watchers.notify();
  }

  /** What the backend tells shows at once, and what comes close behind it shows together. */
  function hear() {
    isLate = !!cancelRest;
    if (isLate) return;
    look();
    cancelRest = clock.after(REST_MS, () => {
      cancelRest = undefined;
      if (isLate) hear();
    });
  }

  return {
    get,
    refetch: query.refetch,

    subscribe(notify: () => void): Release {
      const release = createReleases();
      release.add(() => {
        if (watchers.size()) return;
        watching?.();
        watching = undefined;
        onIdle?.();
      });
      release.add(watchers.add(notify));
      if (!watching) {
        const bindings = createReleases();
        bindings.add(query.subscribe(hear));
        bindings.add(changes.subscribe(look));
        bindings.add(name.watch(look));
        bindings.add(() => {
          cancelRest?.();
          cancelRest = undefined;
        });
        watching = bindings.release;
        told = get();
      }
      return release.release;
    },
  };
}
