/** A part's attributes, handlers and binding as the props of a React element. */
import type { SyntheticEvent } from 'react';
import { addProp, type Props, styleObject } from '#weftkit/bindings/merge-props.ts';
import { isAuthorOwned } from '#weftkit/core/foundation/kernel/attributes.ts';
import { takeOwnId } from '#weftkit/core/foundation/kernel/author-ids.ts';
import { type Host, hear, heardTypes, ref } from '#weftkit/core/foundation/kernel/bind.ts';
import type { KernelPart } from '#weftkit/core/foundation/kernel/parts.ts';
import type { Attributes } from '#weftkit/core/foundation/kernel/slot.ts';

const PROP_NAMES = new Map([
  ['class', 'className'],
  ['for', 'htmlFor'],
  // Only the default: React would keep a person from changing the input.
  ['checked', 'defaultChecked'],
  ...[
    'tabIndex',
    'readOnly',
    'inputMode',
    'enterKeyHint',
    'autoComplete',
    'autoCapitalize',
    'autoCorrect',
    'spellCheck',
    'contentEditable',
    'maxLength',
    'minLength',
  ].map((name) => [name.toLowerCase(), name] as const),
]);

/** Attributes that hold by being there, which React wants to hear as true. */
const BOOLEANS = new Set([
  'hidden',
  'disabled',
  'readonly',
  'required',
  'inert',
  'checked',
  'multiple',
]);

const HANDLER_NAMES = new Map([
  ['click', 'onClick'],
  ['keydown', 'onKeyDown'],
  ['keyup', 'onKeyUp'],
  ['contextmenu', 'onContextMenu'],
  ['pointerdown', 'onPointerDown'],
  ['mousedown', 'onMouseDown'],
  ['pointerup', 'onPointerUp'],
  ['pointermove', 'onPointerMove'],
  ['dblclick', 'onDoubleClick'],
  ['focusin', 'onFocus'],
  ['focusout', 'onBlur'],
  ['input', 'onChange'],
  ['submit', 'onSubmit'],
]);

const REACT: Host = { by: 'framework', attaches: new Set(HANDLER_NAMES.keys()) };

/**
 * The part's props merged with its author's. The kit's attributes win, but for the id and the names
 * that belong to the author; the author's handlers run first.
 */
export function elementProps(
  part: KernelPart,
  attributes: Attributes,
  author: Props,
  id = author.id,
): Props {
  if (typeof id === 'string' && !part.el && part.definition.attrs) takeOwnId(part, id);
  // One object from the first to the last, since every element of a page comes by here.
  const props = handlersOf(part);
  for (const name in author) if (name !== 'render') addProp(props, name, author[name]);
  for (const attribute in attributes) {
    const value = attributes[attribute];
    if (value === undefined) continue;
    const { name, isFlag, isAuthors } = propOf(attribute);
    if (isAuthors && author[name] != null) continue;
    addProp(props, name, attribute === 'style' ? styleObject(value) : isFlag || value);
  }
  addProp(props, 'id', id);
  addProp(props, 'ref', ref(part, REACT));
  return props;
}

type ElementProp = {
  readonly name: string;
  readonly isFlag: boolean;
  readonly isAuthors: boolean;
};
const elementPropsByName = new Map<string, ElementProp>();

/** What React calls an attribute, and how it takes it. */
function propOf(attribute: string) {
  let prop = elementPropsByName.get(attribute);
  if (!prop) {
    const name = PROP_NAMES.get(attribute) ?? attribute;
    prop = { name, isFlag: BOOLEANS.has(attribute), isAuthors: isAuthorOwned(attribute) };
    elementPropsByName.set(attribute, prop);
  }
  return prop;
}

/** The handlers that React attaches. */
function handlersOf(part: KernelPart) {
  const props: Props = {};
  for (const type of heardTypes(part.definition)) {
    const name = HANDLER_NAMES.get(type);
    if (!name) continue;
    props[name] = (event: SyntheticEvent) => {
      const { nativeEvent } = event;
      hear(part, type, nativeEvent);
      if (nativeEvent.defaultPrevented && !event.isDefaultPrevented()) event.preventDefault();
    };
  }
  return props;
}
