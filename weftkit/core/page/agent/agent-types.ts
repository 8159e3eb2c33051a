/** What the page agent takes and gives. All of it is plain data, so that it can travel to a model. */
import type { AgentChange } from '#weftkit/core/page/observe/registry.ts';

export type AgentItem = { readonly value: string; readonly label: string };

/** One component as a model sees it. Which of the fields are there depends on its kind and state. */
export type AgentComponent = {
  readonly ref: string;
  readonly component: string;
  /** What it takes now. */
  readonly actions: readonly string[];
  readonly label?: string;
  /** The text of the table or list row that it stands in. */
  readonly row?: string;
  readonly items?: readonly AgentItem[];
  /** What a person must approve before it changes. */
  readonly confirm?: string;
  readonly buttons?: readonly string[];
  readonly disabled?: true;
  /** It left the page; its last state is what is told. */
  readonly offPage?: true;
  /** How many more there are, of components or of items. */
  readonly more?: number;
  /** The rest of its state, such as `value`, `checked` and `open`. */
  readonly [key: string]: unknown;
};

export type AgentStep = {
  /** A ref, or words that name the component: its label, its row's text, its kind. */
  readonly ref: string;
  /** One of its actions, or "press". */
  readonly action: string;
  readonly args?: readonly unknown[];
};

/** A step as whoever allows it hears of it. */
export type PlannedStep = {
  readonly ref: string;
  readonly component: string;
  readonly label?: string;
  readonly action: string;
  readonly args: readonly unknown[];
  /** The button or item that it presses, by its text. */
  readonly target?: string;
  /** The sentence that a person must approve. */
  readonly confirm?: string;
};

export type Allow = (
  step: PlannedStep,
  context: {
    /** Ends the question. */
    readonly signal: AbortSignal;
    /** What the step is about to touch. */
    readonly element?: Element;
  },
) => boolean | Promise<boolean>;

type StepChange = {
  readonly component: string;
  readonly label?: string;
  readonly key: string;
  readonly value: unknown;
};

export type StepReport = {
  readonly step: number;
  readonly ref: string;
  readonly result?: unknown;
  readonly changes?: readonly StepChange[];
  /** What left the page. */
  readonly gone?: readonly string[];
};

export type AgentActResult = {
  readonly ok: boolean;
  readonly error?: { readonly step: number; readonly message: string };
  readonly steps: readonly StepReport[];
  readonly open?: readonly AgentComponent[];
  readonly appeared: readonly AgentComponent[];
  readonly values: { readonly [field: string]: unknown };
};

export type AgentQuery = {
  readonly text?: string;
  /** One list, by its ref or label: its items are what is sought. */
  readonly within?: string;
  readonly kind?: string;
};

export type Agent = {
  /** Every component on the page. */
  snapshot(): AgentComponent[];
  /** Runs the steps in order, and stops at the first that fails. Never rejects for one that does. */
  act(
    input: { readonly steps?: readonly AgentStep[] },
    context?: { readonly signal?: AbortSignal },
  ): Promise<AgentActResult>;
  query(input?: AgentQuery): Promise<AgentComponent[] | { readonly error: string }>;
  /** Hears every change once it's committed, whoever made it. */
  subscribe(listener: (change: AgentChange) => void): () => void;
};
