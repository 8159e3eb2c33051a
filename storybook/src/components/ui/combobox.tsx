/** A list to choose from, with a search at its top, that a button opens. */
import { Search } from 'lucide-react';
import type { ComponentProps } from 'react';
import { FIELD_EDGE, FIELD_FOCUS, FIELD_SIZES } from '#storybook/src/components/ui/field-look.ts';
import { MENU_ROW } from '#storybook/src/components/ui/menu-parts.tsx';
import { FLOAT, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import { styled, withClasses } from '#storybook/src/lib/styled.tsx';
import {
  ComboboxContent as KitContent,
  ComboboxEmpty as KitEmpty,
  ComboboxGroupLabel as KitGroupLabel,
  ComboboxInput as KitInput,
  ComboboxItem as KitItem,
  ComboboxList as KitList,
  ComboboxTrigger as KitTrigger,
} from '#weftkit/bindings/combobox.tsx';

export {
  Combobox,
  ComboboxGroup,
  ComboboxItemIndicator,
  ComboboxTrigger,
} from '#weftkit/bindings/combobox.tsx';

/** The button that opens the list, where it shows what is chosen: it looks as a select does. */
export const ComboboxValue = styled(
  KitTrigger,
  `flex w-full min-w-0 items-center gap-2 text-start data-disabled:opacity-55 aria-expanded:inset-ring-[1.5px] aria-expanded:inset-ring-ring aria-expanded:ring-3 aria-expanded:ring-primary-soft ${FIELD_EDGE} ${FIELD_FOCUS} ${FIELD_SIZES.default}`,
);

export const ComboboxContent = styled(
  KitContent,
  `flex max-h-(--available-height) min-w-(--anchor-width) max-w-(--available-width) flex-col overflow-hidden text-note ${FLOAT} ${SLIDE}`,
  { sideOffset: 4 },
);

/** Always beside the trigger: there it stays where it is while the list gets shorter. */
export const ComboboxInput = ({ className, ...props }: ComponentProps<typeof KitInput>) => (
  <div className="flex h-10.5 shrink-0 items-center gap-2.5 border-b px-3.5 [[data-side=top]>&]:order-last [[data-side=top]>&]:border-t [[data-side=top]>&]:border-b-0">
    <Search className="text-muted-foreground" />
    <KitInput
      dir="auto"
      {...props}
      className={withClasses(
        'min-w-0 flex-1 bg-transparent text-body outline-hidden placeholder:text-muted-foreground',
        className,
      )}
    />
  </div>
);

export const ComboboxList = styled(
  KitList,
  'fade-below min-h-0 flex-1 scroll-py-2 overflow-y-auto overscroll-contain p-2',
);

export const ComboboxItem = styled(KitItem, `${MENU_ROW} min-h-8`);

export const ComboboxGroupLabel = styled(
  KitGroupLabel,
  'flex h-7 items-center gap-2 px-2.25 font-medium text-caption text-muted-foreground',
);

export const ComboboxEmpty = styled(
  KitEmpty,
  'px-4 py-8 text-center text-muted-foreground empty:hidden',
);
