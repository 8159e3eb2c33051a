/**
 * Renders a component again only when something changed that its last render showed.
 *
 * It notes which state a render read and which attributes came out, and compares just that.
 */
import { type Handle, isHanding, type Preview, readIn } from '#weftkit/bindings/preview.ts';
import { afterBind } from '#weftkit/core/foundation/kernel/after-bind.ts';
import { attrs, partState, present } from '#weftkit/core/foundation/kernel/attributes.ts';
import type { AroundProps } from '#weftkit/core/foundation/kernel/definition.ts';
import { sameWithin } from '#weftkit/core/foundation/kernel/equality.ts';
import {
  anchor,
  commit,
  type KernelPart,
  type Owner,
  selectedKeys,
  subscribe,
} from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

type Props = Record<string, unknown>;

/** What one render made of a part. */
type Rendered = {
  readonly handle: Handle;
  readonly around: AroundProps | undefined;
  readonly part: KernelPart;
  readonly props: Props;
  readonly present: boolean;
  readonly attributes: Attributes;
  /** The component's state that it was made from. */
  readonly seen: Props;
  /** The part's state, which notes what is read of it; nothing where nobody reads it. */
  readonly state: Props | undefined;
  readonly read: Map<string, unknown> | undefined;
  /** The store's render count: while it stands, the attributes do too. */
  renders: number;
};

/** A class, since every part of a page keeps one. */
export class PartWatcher {
  readonly #rerender: () => void;
  #shown: Rendered | undefined;
  /** What the render previewed that isn't shown yet. */
  #previewed: Preview | undefined;
  #selected: string | undefined;
  #unsubscribe: (() => void) | undefined;

  constructor(rerender: () => void) {
    this.#rerender = rerender;
  }

  render(
    handle: Handle,
    slot: string,
    props: Props,
    around: AroundProps | undefined,
    readsState: boolean,
    hasElement: boolean,
  ): Rendered {
    this.#previewed = handle.preview;
    const part = handle.instance.part(slot, props, true);
    return readIn(
      handle,
      (state) => {
        const isPresent = present(part, props, state);
        // Nobody asks what an absent element looks like, and its component may sleep.
        const isAsked = isPresent || !hasElement;
        const read = isAsked && readsState ? new Map<string, unknown>() : undefined;
        return {
          handle,
          around,
          part,
          props,
          present: isPresent,
          attributes: isAsked ? attrs(part, props, state) : {},
          seen: state,
          state: read && noting(partState(part, props, state), read),
          read,
          renders: part.store.renders(),
        };
      },
      around,
    );
  }

  /** The render is in the page. */
  show(rendered: Rendered) {
    const { part, props } = rendered;
    if (!sameProps(part.props, props)) touchSoon(part.owner);
    commit(part, props);
    anchor(part);
    this.#shown = rendered;
    this.#previewed = undefined;
    const selected = selectedKeys(part, props);
    if (!this.#unsubscribe || this.#selected !== selected) {
      this.leave();
      this.#selected = selected;
      // What this component's own options bring, the render in progress shows already.
      const listener = () => isHanding(this.#previewed) || this.#check(false);
      this.#unsubscribe = subscribe(part, listener, props);
    }
    this.#check(true);
  }

  leave() {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
  }

  #check(full: boolean) {
    const last = this.#shown;
    if (!last) return;
    if (readIn(last.handle, (state) => differs(last, state, full), last.around)) this.#rerender();
  }
}

function differs(last: Rendered, state: Props, full: boolean) {
  const { part, props, read } = last;
  if (state === last.seen && part.store.renders() === last.renders) return false;
  if (read?.size) {
    const next = partState(part, props, state);
    for (const [key, value] of read) if (!sameWithin(next[key], value)) return true;
  }
  if (present(part, props, state) !== last.present) return true;
  const renders = part.store.renders();
  if (!last.present || renders === last.renders) return false;
  last.renders = renders;
  // The kernel keeps these current by itself.
  const direct = full ? [] : (part.definition.direct ?? []);
  return !sameAttributes(last.attributes, attrs(part, props, state), direct);
}

function sameAttributes(a: Attributes, b: Attributes, ignored: readonly string[]) {
  const same = (name: string) => a[name] === b[name] || ignored.includes(name);
  return Object.keys(a).every(same) && Object.keys(b).every(same);
}

/** By value. Functions are mostly written anew for each render, and say nothing by that. */
function sameProps(a: Props, b: Props) {
  if (a === b) return true;
  const same = (name: string) => typeof b[name] === 'function' || sameWithin(a[name], b[name]);
  return Object.keys(a).every(same) && Object.keys(b).every(same);
}

const noting = (state: Props, read: Map<string, unknown>) =>
  new Proxy(state, {
    get(target, key) {
      const value = Reflect.get(target, key);
      if (typeof key === 'string') read.set(key, value);
      return value;
    },
  });

const touching = new Set<Owner>();

/** One part's props can count in another one's attributes. */
function touchSoon(owner: Owner) {
  if (touching.has(owner)) return;
  touching.add(owner);
  afterBind(() => {
    touching.delete(owner);
    owner.store.touch();
  });
}
