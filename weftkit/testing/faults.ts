import axe, { type RuleObject } from 'axe-core';

/** Resolves when whatever opened or changed has come to rest. */
export async function settled() {
  // What has just opened begins to fade in the next picture.
  for (let picture = 0; picture < 2; picture++) await new Promise(requestAnimationFrame);
  const running = document.getAnimations().filter(ends);
  await Promise.allSettled(running.map(({ finished }) => finished));
}

const ends = ({ effect, timeline }: Animation) =>
  timeline === document.timeline &&
  effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY;

/** What axe finds, in a line for each element. */
export async function faults(where: Element, rules: RuleObject = {}) {
  const found = await look(where, rules);
  // An answer may come while it looks, and half faded, nothing has the contrast that it will have.
  return found.length ? look(where, rules) : found;
}

async function look(where: Element, rules: RuleObject) {
  await settled();
  const { violations } = await axe.run(where, { rules });
  return violations.flatMap(({ id, nodes }) =>
    nodes.map(({ html, failureSummary }) => `${id}: ${html.slice(0, 160)} ${failureSummary}`),
  );
}
