/** How a form control joins the field around it. */

import {
  type ComponentType,
  cloneElement,
  createContext,
  isValidElement,
  type ReactNode,
  useContext,
  useSyncExternalStore,
} from 'react';
import type { PartProps } from '#weftkit/bindings/create-parts.tsx';
import type { HandleOf, RenderProp } from '#weftkit/bindings/handle.ts';
import type { Props } from '#weftkit/bindings/merge-props.ts';
import { renderElement } from '#weftkit/bindings/render-element.ts';
import { slotIn } from '#weftkit/bindings/use-part.tsx';
import type { field } from '#weftkit/core/components/field/field.ts';
import { controlAttrs } from '#weftkit/core/components/field/field-attrs.ts';
import type { fieldSet } from '#weftkit/core/components/field/field-set.ts';
import { fieldControlId } from '#weftkit/core/foundation/forms/labels.ts';
import { madeLabel } from '#weftkit/core/foundation/kernel/attributes.ts';

/** A field, with what it gives the controls inside that have no word of their own. */
export type FieldHandle = HandleOf<typeof field> & {
  readonly name: string | undefined;
  readonly disabled: boolean | undefined;
};

export const FieldContext = createContext<FieldHandle | undefined>(undefined);

/** Renders the descriptions of the nearest field or fieldset. */
export const DescribedContext = createContext<ComponentType<FieldDescriptionProps> | undefined>(
  undefined,
);

/** A fieldset's description knows less than a field's. */
export type FieldDescriptionProps = PartProps<typeof fieldSet.slots, 'description', 'p'>;

/** What the author of a control gave it, on which the field around has a word as well. */
type Own = {
  /** Given by controls whose element always has an id: the field's takes the place of theirs. */
  readonly id?: string | undefined;
  readonly name?: string | undefined;
  readonly disabled?: boolean | undefined;
};

/** A control as a part of its field, if there is one. */
type JoinedControl = {
  /** The name and the state that hold: the control's own, and else the field's. */
  readonly name: string | undefined;
  readonly disabled: boolean | undefined;
  /** Adds to the props of the control's element what the field says of it. */
  readonly join: ((props: Props) => Props) | undefined;
};

/** Joins the field around a control. */
export const useFieldControl = (own?: Own) => useJoinField(useContext(FieldContext), own);

/** The id that the field gives its control. */
export function useFieldControlId() {
  const field = useContext(FieldContext);
  return field && fieldControlId(field.instance.id);
}

export function useJoinField(field: FieldHandle | undefined, own: Own = {}): JoinedControl {
  const told = () => field && toldOf(field);
  useSyncExternalStore(field?.instance.subscribe ?? subscribeToNothing, told, told);
  return {
    name: own.name ?? field?.name,
    disabled: own.disabled || field?.disabled,
    join: field && ((props) => joinedProps(field, props, 'id' in own ? own : props)),
  };
}

/** What each state of a field tells its control; React asks often. */
const tellings = new WeakMap<object, string>();

/**
 * A control renders again only for what it shows: most of what a field learns isn't its business, and
 * the field itself keeps the descriptions current.
 */
function toldOf({ state, instance }: FieldHandle) {
  let told = tellings.get(state);
  if (told === undefined) {
    const attributes = controlAttrs(state, instance.id, {});
    told = JSON.stringify({ ...attributes, 'aria-describedby': undefined });
    tellings.set(state, told);
  }
  return told;
}

/**
 * How a control renders: its element, joined to the field, and `after` it what belongs beside it, such
 * as a hidden input. `render` is the author's.
 */
export function controlRender<PartState>(
  control: JoinedControl | undefined,
  tag: string,
  render: RenderProp<PartState> | undefined,
  after?: ReactNode,
): RenderProp<PartState> | undefined {
  const join = control?.join;
  if (!join && !after) return render;
  return (props, state) => {
    const [joined, own] = join ? joinRendered(join, props, render) : [props, render];
    return (
      <>
        {renderElement(tag, joined, own, state as object)}
        {after}
      </>
    );
  };
}

/** What describes the author's own element comes first, so the field has to know of it. */
function joinRendered<PartState>(
  join: (props: Props) => Props,
  props: Props,
  render: RenderProp<PartState> | undefined,
): [Props, RenderProp<PartState> | undefined] {
  const describedBy = isValidElement<Props>(render) && render.props['aria-describedby'];
  if (!describedBy) return [join(props), render];
  return [
    join({ ...props, 'aria-describedby': describedBy }),
    cloneElement(render, { 'aria-describedby': undefined }),
  ];
}

function joinedProps(field: FieldHandle, { id: _id, ...props }: Props, own: Own): Props {
  const labelledBy = props['aria-labelledby'];
  // A label that the kit made for the control counts only where the field has none.
  if (typeof labelledBy === 'string' && madeLabel(labelledBy)) delete props['aria-labelledby'];
  const describedBy = props['aria-describedby'];
  const joined = slotIn(field, 'control', { id: own.id, describedBy }, props);
  return {
    ...joined,
    'aria-labelledby': joined['aria-labelledby'] ?? labelledBy,
    'data-slot': props['data-slot'],
  };
}

const subscribeToNothing = () => () => {};
