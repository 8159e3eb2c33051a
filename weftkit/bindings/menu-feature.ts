import type { PrimitiveHandle, SlotProps, SlotState } from '#weftkit/bindings/handle.ts';
import { useHandle } from '#weftkit/bindings/scope.tsx';
import { type AuthorProps, usePart } from '#weftkit/bindings/use-part.tsx';
import { menu } from '#weftkit/core/components/menu/menu.ts';

type HandleWith<Slots extends object> = PrimitiveHandle<
  typeof menu.options,
  Record<string, unknown>,
  object,
  Slots
>;

/** A part that only some menus have: the menu learns of it when the first one is rendered. */
export function useFeaturePart<Slots extends object, Name extends keyof Slots & string>(
  feature: { readonly slots: Slots },
  slot: Name,
  props: SlotProps<Slots, Name>,
  author: AuthorProps<SlotState<Slots, Name>>,
  tag = 'div',
) {
  const handle = useHandle(menu);
  handle.instance.use(feature);
  return usePart(handle as unknown as HandleWith<Slots>, slot, props, author, tag);
}
