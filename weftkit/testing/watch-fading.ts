import { onTestFinished } from 'vitest';

/** Tells whether a dialog has begun to fade since, rather than vanish. */
export function watchFading() {
  let fades = false;
  const watching = new AbortController();
  onTestFinished(() => watching.abort());
  document.addEventListener(
    'transitionrun',
    ({ target }) => {
      fades ||= target instanceof Element && target.matches('[role=dialog][data-closed]');
    },
    { signal: watching.signal },
  );
  return () => fades;
}
