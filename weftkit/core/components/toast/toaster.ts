/**
 * The queue of short notices. Anything on the page adds to it, and a toast region shows the newest.
 *
 * Their time runs only on screen, so it's the region that closes them.
 */
import {
  type ChangeDetails,
  createDetails,
  type InputSource,
} from '#weftkit/core/foundation/kernel/details.ts';
import { changeSource } from '#weftkit/core/foundation/kernel/modality.ts';
import { pageWide } from '#weftkit/core/foundation/kernel/page-wide.ts';
import { join } from '#weftkit/core/foundation/kernel/store.ts';
import { type Overlays, overlays as pageOverlays } from '#weftkit/core/page/overlays/overlays.ts';

export type ToastType = 'default' | 'success' | 'error' | 'info' | 'warning' | 'loading';

/** A text, or an element that the UI framework can show. */
export type ToastContent = string | { readonly type: unknown; readonly props: unknown };

export type Toast = {
  readonly id: string;
  readonly type: ToastType;
  /** Milliseconds on screen. */
  readonly duration: number;
  readonly priority: 'polite' | 'assertive';
  /** Goes up with every update. */
  readonly version: number;
  /** Its place in the order of adding, which updates keep. */
  readonly order: number;
  readonly title?: ToastContent | undefined;
  readonly description?: ToastContent | undefined;
  readonly action?: ToastAction | undefined;
  readonly cancel?: ToastCancel | undefined;
  /** False refuses Escape and swipes. */
  readonly dismissible?: boolean | undefined;
  /** Hears of the close before it happens, and may cancel it. */
  readonly onDismiss?: ((details: ChangeDetails) => void) | undefined;
  /** For whoever draws it. */
  readonly data?: Readonly<Record<string, unknown>> | undefined;
};

export type RunAction = (details: { readonly source: InputSource }) => unknown;

export type ToastAction = {
  readonly label: ToastContent;
  readonly onAction?: RunAction | undefined;
  /** Makes it a link. */
  readonly href?: string | undefined;
  /** Whether the toast closes after the action, which it does unless told otherwise. */
  readonly dismiss?: boolean | undefined;
};

type ToastCancel = {
  readonly label: ToastContent;
  readonly onCancel?: RunAction | undefined;
};

export type ToastOptions = Partial<Omit<Toast, 'version' | 'order'>>;

/** Options may stand in the place of the title. */
type ToastMessage = ToastContent | ToastOptions;

type OutcomeMessage<Outcome> = ToastMessage | ((outcome: Outcome) => ToastMessage | undefined);

type PromiseMessages<Value> = {
  readonly loading: ToastMessage;
  /** Without a message, the toast closes. */
  readonly success?: OutcomeMessage<Value> | undefined;
  readonly error?: OutcomeMessage<unknown> | undefined;
};

export type Toaster = ReturnType<typeof createToaster>;

/** What only a toast region does. */
type Internals = {
  close(id: string, reason: string, event?: Event): boolean;
  /** Counts a region that the app itself has placed. */
  attachRegion(placed: boolean): () => void;
  hasPlacedRegion(): boolean;
};

const internals = pageWide('weftkit.toaster-internals@1', () => new WeakMap<object, Internals>());

let ids = 0;
let orders = 0;

export function createToaster({
  duration: usualDuration = 5000,
  overlays = pageOverlays,
}: {
  duration?: number;
  overlays?: Pick<Overlays, 'mount'>;
} = {}) {
  let queue: readonly Toast[] = [];
  let placedRegions = 0;
  let offered = false;
  const listeners = new Set<() => void>();
  /** Those that are being asked whether they may close, and may dismiss all others then. */
  const closing = new Set<string>();

  const notify = () => {
    for (const listener of listeners) listener();
  };
  const find = (id: string | undefined) => queue.find((toast) => toast.id === id);

  function complete(given: ToastOptions, previous?: Toast): Toast {
    const type = given.type ?? previous?.type ?? 'default';
    // Another type has its own time and urgency.
    const kept = previous?.type === type ? previous : undefined;
    const typeDuration = type === 'loading' ? Number.POSITIVE_INFINITY : usualDuration;
    return {
      ...previous,
      ...given,
      id: previous?.id ?? given.id ?? `toast-${++ids}`,
      type,
      duration: given.duration ?? kept?.duration ?? typeDuration,
      priority: given.priority ?? kept?.priority ?? (type === 'error' ? 'assertive' : 'polite'),
      version: (previous?.version ?? 0) + 1,
      order: previous?.order ?? ++orders,
    };
  }

  function add(message: ToastMessage, options?: ToastOptions): string {
    const given = { ...optionsOf(message), ...options };
    if (given.id !== undefined && update(given.id, given)) return given.id;
    const toast = complete(given);
    queue = [toast, ...queue];
    if (!placedRegions && !offered) {
      offered = true;
      overlays.mount('toaster', { toaster });
    }
    notify();
    return toast.id;
  }

  function update(id: string, message: ToastMessage): boolean {
    const previous = find(id);
    if (!previous) return false;
    const next = complete(optionsOf(message), previous);
    queue = queue.map((toast) => (toast === previous ? next : toast));
    notify();
    return true;
  }

  function close(id: string, reason: string, event?: Event): boolean {
    const toast = find(id);
    if (!toast || closing.has(id)) return false;
    const details = createDetails({ reason, event }, changeSource(reason, event));
    closing.add(id);
    try {
      toast.onDismiss?.(details);
    } finally {
      closing.delete(id);
    }
    if (details.canceled) return false;
    queue = queue.filter((other) => other.id !== id);
    notify();
    return true;
  }

  const typed = (type: ToastType) => (message: ToastMessage, options?: ToastOptions) =>
    add(message, { ...options, type });

  const toaster = Object.assign(add, {
    success: typed('success'),
    error: typed('error'),
    info: typed('info'),
    warning: typed('warning'),
    loading: typed('loading'),

    /** Shows that something is going on, then how it ended. */
    promise<Value>(
      work: PromiseLike<Value> | (() => PromiseLike<Value>),
      messages: PromiseMessages<Value>,
      options?: ToastOptions,
    ): string {
      const id = add(messages.loading, {
        ...options,
        type: 'loading',
        duration: Number.POSITIVE_INFINITY,
      });
      const end = <Outcome>(
        type: ToastType,
        message: OutcomeMessage<Outcome> | undefined,
        outcome: Outcome,
      ) => {
        const shown = typeof message === 'function' ? message(outcome) : message;
        if (shown === undefined) close(id, 'imperative');
        else update(id, { duration: options?.duration, ...optionsOf(shown), type });
      };
      // A function that throws at once ends like one whose promise is rejected.
      new Promise<Value>((resolve) => resolve(typeof work === 'function' ? work() : work))
        .then(
          (value) => end('success', messages.success, value),
          (error: unknown) => end('error', messages.error, error),
        )
        .catch((failure: unknown) => {
          // Without its message, it would say "loading" for ever.
          close(id, 'imperative');
          throw failure;
        });
      return id;
    },

    /** False when there is no such toast any more. */
    update,

    /** Closes one toast, or all of them. */
    dismiss(id?: string) {
      const dismissed = id === undefined ? queue.map((toast) => toast.id) : [id];
      for (const each of dismissed) close(each, 'imperative');
    },

    /** Newest first, and the same list until something changes. */
    toasts: () => queue,

    subscribe: (listener: () => void) => join(listeners, listener),
  });

  internals.set(toaster, {
    close,
    attachRegion(placed) {
      if (!placed) return () => {};
      placedRegions++;
      notify();
      let attached = true;
      return () => {
        if (!attached) return;
        attached = false;
        placedRegions--;
        notify();
      };
    },
    hasPlacedRegion: () => placedRegions > 0,
  });
  return toaster;
}

export function toasterInternals(toaster: Toaster): Internals {
  const known = internals.get(toaster);
  if (!known) throw new Error('Expected a toaster from createToaster().');
  return known;
}

/** The one of the page. */
export const toast = pageWide('weftkit.toast@1', () => createToaster());

function optionsOf(message: ToastMessage): ToastOptions {
  return isOptions(message) ? message : { title: message };
}

/** Elements are records, too, but every one of them says so. */
function isOptions(message: ToastMessage): message is ToastOptions {
  if (typeof message !== 'object' || message === null || '$$typeof' in message) return false;
  const prototype = Object.getPrototypeOf(message);
  return prototype === Object.prototype || prototype === null;
}
