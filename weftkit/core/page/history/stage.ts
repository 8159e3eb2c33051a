/** Puts suggested values on the page, and hands back the way to take them off again. */
import { listCalmly } from '#weftkit/core/page/agent/agent.ts';
import type { Agent, AgentComponent } from '#weftkit/core/page/agent/agent-types.ts';
import { entries, REDACTED, setterOf } from '#weftkit/core/page/observe/registry.ts';

export type SuggestedChange = {
  /** A ref, or a label. */
  readonly ref: string;
  /** `value` without it. */
  readonly key?: string;
  readonly value: unknown;
};

export type StagedChange = {
  readonly ref: string;
  readonly key: string;
  /** What the component showed before. */
  readonly before: unknown;
  readonly value: unknown;
};

type Context = { readonly signal?: AbortSignal };

/** Leaves out what no component takes, or nobody allowed. */
export async function stageChanges(
  agent: Agent,
  suggested: readonly SuggestedChange[],
  context: Context = {},
) {
  const listed = (await listCalmly(agent)).filter(isOnPage);
  const changes: StagedChange[] = [];

  const findComponent = async (ref: string) => {
    const isMeant = (component: AgentComponent) => component.ref === ref || component.label === ref;
    // A true ref wins over a label that reads the same: "c2" finds the component with that ref,
    // even if another labelled "c2" is listed before it.
    const byRef = listed.find((component) => component.ref === ref);
    const known = byRef ?? listed.find(isMeant);
    if (known) return known;
    for (const question of [{ within: ref }, { text: ref }]) {
      const answer = await agent.query(question);
      // An answer that isn't a list counts as nothing found, and what a search brings up must
      // still match the ref or label exactly.
      const found = Array.isArray(answer) ? answer.filter(isOnPage).find(isMeant) : undefined;
      if (found) return found;
    }
    return undefined;
  };

  for (const { ref: name, key = 'value', value } of suggested) {
    // An abort only ends the loop: what was set by then stays in `changes` and can still be
    // reverted.
    if (context.signal?.aborted) break;
    const component = await findComponent(name);
    const action = setterOf(key);
    // The key "open" needs "setOpen" among the actions. A name that led to no component is skipped
    // here too.
    if (!component?.actions.includes(action)) continue;
    const { ref } = component;
    const { ok } = await agent.act({ steps: [{ ref, action, args: [value] }] }, context);
    if (ok) changes.push({ ref, key, before: component[key], value });
  }

  let spent = false;
  return {
    changes,
    /** Works once. Gives what couldn't be put back. */
    async revert(): Promise<StagedChange[]> {
      if (spent) return [];
      // Set before the first await, so a second call during the first already gets an empty list.
      spent = true;
      const failed: StagedChange[] = [];
      for (const change of changes.toReversed()) {
        const { ref, key, before } = change;
        // The placeholder can't be put back as a value, but the same text in a component that
        // isn't secret is what it really held.
        const isPrivate = before === REDACTED && entries.get(ref)?.secret;
        const step = { ref, action: setterOf(key), args: [before] };
        // Sent without the context, so that aborting the staging doesn't also stop the way back.
        const isBack = !isPrivate && (await agent.act({ steps: [step] })).ok;
        if (!isBack) failed.push(change);
      }
      return failed;
    },
  };
}

const isOnPage = ({ offPage, component }: AgentComponent) => !offPage && component !== 'more';
