/** What the components of a select and of a combobox have in common. */
import type { ComponentType, ReactNode } from 'react';
import { hasChild, learnChildLabels } from '#weftkit/bindings/child-tree.ts';
import { useFieldControl } from '#weftkit/bindings/field-context.tsx';
import { FormInputs } from '#weftkit/bindings/form-inputs.tsx';
import { Placed, usePlacedContent } from '#weftkit/bindings/placed-content.tsx';
import type {
  ChosenProps,
  OneChosen,
  SeveralChosen,
} from '#weftkit/core/foundation/lists/choice/choice.ts';
import type { ListData } from '#weftkit/core/foundation/lists/engine/list-data.ts';

/**
 * A component that knows the type of its value from what it's given: one call for a single value, one
 * for several, and one for whoever hands either on.
 */
export type Chooser<Props> = {
  <Value = string>(props: Props & OneChosen<Value>): ReactNode;
  <Value = string>(props: Props & SeveralChosen<Value>): ReactNode;
  <Value = string>(props: Props & ChosenProps<Value>): ReactNode;
};

type ListHandle = {
  readonly state: { readonly items: ListData | undefined };
  readonly api: { readonly internal: Parameters<typeof learnChildLabels>[0] };
};

/** Options that the field around the control has a word on. */
export function useFieldOptions<
  Options extends { readonly name?: string | undefined; readonly disabled?: boolean | undefined },
>(options: Options): Options {
  const { name, disabled } = options;
  const field = useFieldControl({ name, disabled });
  return { ...options, name: field.name, disabled: field.disabled };
}

/**
 * What stands in a select or a combobox: the children, hidden inputs for the form, and a content of its
 * own where there are items and nobody wrote one. `decorations` never belong to the label of an item.
 */
export function ListPopupBody({
  handle,
  Content,
  decorations,
  children,
}: {
  readonly handle: ListHandle;
  readonly Content: ComponentType<Record<never, never>>;
  readonly decorations: ReadonlySet<unknown>;
  readonly children?: ReactNode;
}) {
  learnChildLabels(handle.api.internal, children, decorations);
  const isEmpty = handle.state.items !== undefined && !hasChild(children, Content);
  const [placed, register] = usePlacedContent(isEmpty);
  return (
    <>
      <Placed register={register}>{children}</Placed>
      {isEmpty && !placed && (
        <Placed>
          <Content />
        </Placed>
      )}
      <FormInputs handle={handle} />
    </>
  );
}

/** Children that show only while the list has nothing to offer; a function decides for itself. */
export const whileEmpty = <State extends { readonly empty: boolean }>(
  children: ReactNode | ((state: State) => ReactNode),
) => (typeof children === 'function' ? children : ({ empty }: State) => empty && children);
