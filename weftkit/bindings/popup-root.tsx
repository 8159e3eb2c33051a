/** The root of a kind of popup, which renders nothing itself. */
import { createContext, type FC, type ReactNode } from 'react';
import { useControllerEntry } from '#weftkit/bindings/controller-target.ts';
import { type Container, useOwnContainer, usePopupContainer } from '#weftkit/bindings/popup.tsx';
import { HandleScope } from '#weftkit/bindings/scope.tsx';
import { usePrimitive } from '#weftkit/bindings/use-primitive.ts';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';
import type { OptionsSchema, OptionValues } from '#weftkit/core/foundation/kernel/kinds.ts';
import type { openOptions } from '#weftkit/core/foundation/popups/popup/popup-state.ts';

type PopupRoot<Schema> = {
  readonly Root: FC<OptionValues<Schema> & { readonly children?: ReactNode }>;
  /** Where a content is rendered, which may name a container itself. */
  readonly useContainer: (own: Container) => Container;
};

/**
 * Triggers elsewhere in the page find the popup by its controller, and its contents are rendered into
 * the container that the root names.
 */
export function createPopupRoot<
  Schema extends OptionsSchema,
  State extends object,
  Api extends object,
  Slots extends object,
>(primitive: Primitive<Schema, State, Api, Slots>): PopupRoot<Schema>;
export function createPopupRoot(
  primitive: Primitive<typeof openOptions>,
): PopupRoot<typeof openOptions> {
  const RootContainer = createContext<Container>(undefined);
  return {
    Root({ children, ...options }) {
      const handle = usePrimitive(primitive, options);
      useControllerEntry(options.controller, handle);
      return (
        <HandleScope handle={handle}>
          <RootContainer value={options.container}>{children}</RootContainer>
        </HandleScope>
      );
    },
    useContainer: (own) => usePopupContainer(useOwnContainer(own, RootContainer)),
  };
}
