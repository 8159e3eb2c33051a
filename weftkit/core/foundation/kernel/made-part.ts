/**
 * Parts whose elements the kit makes by itself: native inputs that nobody sees and no author writes.
 * Rendered by a framework, one of them takes as long as all that people see of its control.
 */
import { attrs } from '#weftkit/core/foundation/kernel/attributes.ts';
import { bind } from '#weftkit/core/foundation/kernel/bind.ts';
import { joinReleases } from '#weftkit/core/foundation/kernel/join-releases.ts';
import {
  commit,
  findPart,
  type KernelPart,
  onProps,
  subscribe,
} from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes, PartView } from '#weftkit/core/foundation/kernel/slot.ts';

type Made = { readonly element: HTMLElement; write(attributes: Attributes): void };

/** By the element that it stands in, which may be bound anew. */
const made = new WeakMap<Element, Made>();

/** Keeps an element for `slot` at the end of another part's, with the same props. Gives the release. */
export function keepInside(around: PartView, slot: string, tag: string) {
  const outer = around as KernelPart;
  const { el: place, owner } = outer;
  if (!place) return undefined;
  const part = findPart(owner, slot, outer.props, false);
  const { element, write } = made.get(place) ?? make(place, tag);
  const update = () => write(attrs(part));
  update();
  if (element.parentElement !== place) place.append(element);
  return joinReleases([
    subscribe(part, update),
    onProps(outer, () => {
      commit(part, outer.props);
      update();
    }),
    bind(part, element, { by: 'core' }),
  ]);
}

function make(place: Element, tag: string): Made {
  const element = place.ownerDocument.createElement(tag);
  let written: Attributes = {};
  const write = (next: Attributes) => {
    for (const name in { ...written, ...next }) {
      const value = next[name];
      // Others write on it as well, such as the field around, and what they wrote stays.
      if (value === written[name]) continue;
      if (value === undefined) element.removeAttribute(name);
      else element.setAttribute(name, value);
    }
    written = next;
  };
  made.set(place, { element, write });
  return { element, write };
}
