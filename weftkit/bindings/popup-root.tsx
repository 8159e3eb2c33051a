/** The root of a kind of popup, which renders nothing itself. */
import { createContext, type FC, type ReactNode } from 'react';
import { useControllerEntry } from '#weftkit/bindings/controller-target.ts';
import { type Container, useOwnContainer, usePopupContainer } from '#weftkit/bindings/popup.tsx';
import { useNearest } from '#weftkit/bindings/scope.tsx';
import type { Primitive } from '#weftkit/core/foundation/kernel/definition.ts';

type RootProps = {
  readonly children?: ReactNode;
  readonly container?: Container;
  readonly controller?: unknown;
};

/**
 * Lets triggers elsewhere find the popup by its controller, and contents the container that the root
 * names.
 */
export function createPopupRoot<Props extends RootProps>(primitive: object, Plain: FC<Props>) {
  const RootContainer = createContext<Container>(undefined);

  const Published = ({ controller }: Pick<RootProps, 'controller'>) => {
    useControllerEntry(controller, useNearest(primitive as Primitive));
    return undefined;
  };
  const Root = (props: Props) => (
    <Plain {...props}>
      <Published controller={props.controller} />
      <RootContainer value={props.container}>{props.children}</RootContainer>
    </Plain>
  );
  /** Where a content is rendered that may name a container itself. */
  const useContainer = (own: Container) => usePopupContainer(useOwnContainer(own, RootContainer));
  return { Root, useContainer };
}
