/** Offers the page agent to an assistant that is built into the browser, where there is one. */

import { callerActions, listCalmly } from '#weftkit/core/page/agent/agent.ts';
import type { Agent, AgentQuery, AgentStep, Allow } from '#weftkit/core/page/agent/agent-types.ts';
import { agentTools } from '#weftkit/core/page/agent/tools.ts';

type ToolContext = { readonly signal?: AbortSignal } | undefined;

/** As far as browsers agree on it. */
type ModelContext = {
  registerTool(
    tool: {
      readonly name: string;
      readonly description: string;
      readonly inputSchema: object;
      readonly annotations: object;
      execute(input: unknown, context?: ToolContext): unknown;
    },
    options: { readonly signal: AbortSignal },
  ): unknown;
};

const ANNOTATIONS = {
  snapshot: { readOnlyHint: true, untrustedContentHint: true, consequentialHint: false },
  act: { readOnlyHint: false, untrustedContentHint: true, consequentialHint: true },
  query: { readOnlyHint: true, untrustedContentHint: true, consequentialHint: false },
} as const;

/** Gives the way to withdraw the tools. `allow` decides each step, after the agent's own. */
export function registerTools(agent: Agent, { allow }: { readonly allow: Allow }) {
  if (typeof allow !== 'function') {
    throw new Error('registerTools needs an `allow` that decides each step.');
  }
  const withdrawal = new AbortController();
  const { modelContext } = document as { readonly modelContext?: ModelContext };
  const run = {
    snapshot: () => listCalmly(agent),
    act: (input: unknown, context: ToolContext) => {
      const { steps } = (input ?? {}) as { readonly steps?: unknown };
      const given = Array.isArray(steps) ? (steps as AgentStep[]) : [];
      return callerActions.get(agent.act)?.(given, allow, context?.signal);
    },
    query: (input: unknown) => agent.query((input ?? {}) as AgentQuery),
  };

  for (const tool of modelContext ? agentTools : []) {
    void (async () => {
      await modelContext?.registerTool(
        { ...tool, annotations: ANNOTATIONS[tool.name], execute: run[tool.name] },
        { signal: withdrawal.signal },
      );
    })().catch(() => {
      // The assistant does without it.
    });
  }
  return () => withdrawal.abort();
}
