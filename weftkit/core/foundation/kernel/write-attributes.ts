/**
 * Attributes written straight onto elements, beside whoever renders them.
 *
 * Several writers may share an element, each under its own channel. What a channel wrote it may take
 * back; what somebody else wrote stays theirs.
 */
import {
  attrs,
  isAuthorOwned,
  liveAttrs,
  madeLabel,
} from '#weftkit/core/foundation/kernel/attributes.ts';
import { declarations } from '#weftkit/core/foundation/kernel/css.ts';
import { type KernelPart, subscribe } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

/** What a channel wrote last, by attribute, or by "style " and the property. */
type Written = ReadonlyMap<string, string>;

const STYLE = 'style ';
const channels = new WeakMap<Element, Map<string, Written>>();
/** What was kept current on an element that a framework renders, whoever the part was. */
const kept = new WeakMap<Element, Map<string, string>>();

/** Makes an element carry `attributes`, and no longer what this channel wrote and doesn't now. */
export function applyAttrs(element: HTMLElement, attributes: Attributes, channel = 'render') {
  const all = channels.get(element) ?? new Map<string, Written>();
  const before: Written = all.get(channel) ?? new Map();
  const next = new Map<string, string>();
  for (const [name, value] of Object.entries(attributes)) {
    if (value === undefined) continue;
    if (name === 'style')
      for (const [property, text] of declarations(value)) next.set(STYLE + property, text);
    else if (mayWrite(element, name, value, channel, all)) next.set(name, value);
  }
  for (const [name, value] of before) if (!next.has(name)) remove(element, name, value);
  for (const [name, value] of next) write(element, name, value);

  if (next.size) all.set(channel, next);
  else all.delete(channel);
  channels.set(element, all);
}

/** Keeps the slot's `live` attributes current while the element is bound. */
export function attachLive(part: KernelPart, element: HTMLElement) {
  const channel = `live:${part.id}`;
  const update = () => applyAttrs(element, liveAttrs(part), channel);
  update();
  const leave = subscribe(part, update);
  return () => {
    leave();
    applyAttrs(element, {}, channel);
  };
}

/** Keeps the slot's `direct` attributes current on an element that a framework renders. */
export function attachDirect(part: KernelPart, element: HTMLElement, names: readonly string[]) {
  const written = kept.get(element) ?? new Map<string, string>();
  kept.set(element, written);
  const clear = (name: string) => {
    if (element.getAttribute(name) === written.get(name)) element.removeAttribute(name);
    written.delete(name);
  };
  const update = () => {
    const attributes = attrs(part);
    for (const name of names) {
      const value = attributes[name];
      const current = element.getAttribute(name);
      if (value === undefined) {
        if (written.has(name)) clear(name);
      } else if (current === null || !isAuthorOwned(name) || current === written.get(name)) {
        if (current !== value) element.setAttribute(name, value);
        written.set(name, value);
      }
    }
  };
  for (const name of written.keys()) if (!names.includes(name)) clear(name);
  update();
  return subscribe(part, update);
}

function mayWrite(
  element: HTMLElement,
  name: string,
  value: string,
  channel: string,
  all: ReadonlyMap<string, Written>,
) {
  const current = element.getAttribute(name);
  if (!current || current === value) return true;
  if (name === 'id') {
    const byOther = [...all].some(([other, written]) => other !== channel && written.has('id'));
    return current.startsWith('weftkit-') && !byOther;
  }
  if (!isAuthorOwned(name)) return true;
  if (name === 'aria-labelledby' && madeLabel(current)) return true;
  return [...all.values()].some((written) => written.get(name) === current);
}

function write(element: HTMLElement, name: string, value: string) {
  if (name.startsWith(STYLE)) {
    const property = name.slice(STYLE.length);
    if (element.style.getPropertyValue(property) !== value)
      element.style.setProperty(property, value);
    return;
  }
  if (element.getAttribute(name) !== value) element.setAttribute(name, value);
  // Once somebody typed, the attribute no longer shows.
  if (name === 'value' && isTextField(element) && element.value !== value) element.value = value;
}

function remove(element: HTMLElement, name: string, value: string) {
  if (name.startsWith(STYLE)) element.style.removeProperty(name.slice(STYLE.length));
  else if (!isAuthorOwned(name) || element.getAttribute(name) === value)
    element.removeAttribute(name);
}

function isTextField(element: HTMLElement): element is HTMLTextAreaElement | HTMLInputElement {
  return (
    element instanceof HTMLTextAreaElement ||
    (element instanceof HTMLInputElement && element.type !== 'file')
  );
}
