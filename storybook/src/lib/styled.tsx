/** Makes widgets of parts and elements by giving them a look, to which callers add theirs. */

import {
  type ComponentPropsWithRef,
  type ComponentType,
  createElement,
  type FC,
  type JSX,
} from 'react';
import type { ClassNameValue } from 'tailwind-merge';
import { cn } from '#storybook/src/lib/cn.ts';

/** Kit parts also take classes that depend on their state. */
type Classes = string | ((state: never) => string | undefined) | undefined;

export function withClasses<Given extends Classes>(own: ClassNameValue, given: Given) {
  const classes =
    typeof given === 'function'
      ? (state: never) => cn(own, given(state))
      : cn(own, given as string | undefined);
  return classes as string | Exclude<Given, string | undefined>;
}

/** A kit part with a look. `defaults` hold where the caller says nothing. */
export function styled<Props extends { readonly className?: Classes }>(
  Part: ComponentType<Props>,
  look: string,
  defaults?: Partial<Props>,
): FC<Props> {
  const render = (props: Props) => (
    <Part {...defaults} {...props} className={withClasses(look, props.className)} />
  );
  return Object.assign(render, { displayName: Part.displayName });
}

/** An element of our own, which `slot` tells from others. */
export function styledElement<Tag extends keyof JSX.IntrinsicElements>(
  tag: Tag,
  slot: string,
  look: string,
  attributes?: Readonly<Record<string, string>>,
): FC<ComponentPropsWithRef<Tag>> {
  const own = { 'data-slot': slot, ...attributes };
  const render = ({ className, ...props }: { readonly className?: string }) =>
    createElement(tag, { ...own, ...props, className: cn(look, className) });
  return Object.assign(render, { displayName: slot }) as FC<ComponentPropsWithRef<Tag>>;
}
