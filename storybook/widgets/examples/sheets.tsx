/*
 * Shows five kinds of popup, a menu, a dialog, a popover, a select and a combobox, in two
 * presentations. The chosen value enters at `examples`, is spread by `EachPopup` over the five
 * components, and ends as the `presentation` prop on the root of each popup. The dialog also hands
 * it to a select of its own, so one popup opens from within another. Nothing here holds state:
 * starting values are given as defaults, and the widgets keep what is picked.
 */
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSeparator,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { FIELD_SIZES, TEXT_FIELD } from '#storybook/src/components/ui/field-look.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { MENU_ROW } from '#storybook/src/components/ui/menu-parts.tsx';
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from '#storybook/src/components/ui/popover.tsx';
import { FLOAT, popupClasses, SLIDE } from '#storybook/src/components/ui/popup-look.ts';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { Slider } from '#storybook/src/components/ui/slider.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import {
  Combobox,
  ComboboxContent,
  ComboboxInput,
  ComboboxItem,
  ComboboxList,
} from '#weftkit/bindings/combobox.tsx';

/**
 * What each component below takes. Both values are set in `examples` alone; the components pass
 * them on and never branch on them.
 */
type Shown = { readonly presentation: 'auto' | 'sheet' };

/**
 * One element serves three triggers. React elements are immutable, so sharing it is fine. It has
 * no text of its own: each trigger brings its label as children.
 */
const trigger = <Button variant="outline" />;

/**
 * Every half hour of a day, as 48 strings. Index 36 gives hour 18 and no remainder, so "18:00"; 37
 * gives "18:30"; the last, 47, gives "23:30".
 */
const TIMES = Array.from({ length: 48 }, (_, half) => {
  // Two neighbouring indexes share an hour. The padding keeps all times five characters long, so
  // index 2 reads "01:00".
  const hour = String(Math.floor(half / 2)).padStart(2, '0');
  return `${hour}:${half % 2 ? '30' : '00'}`;
});

/**
 * The names double as values and as React keys, so they have to stay unique.
 */
const WOODS = ['Alder', 'Ash', 'Beech', 'Birch', 'Cherry', 'Elm', 'Larch', 'Maple', 'Oak', 'Pine'];

/**
 * The default has to be spelled exactly like an entry of `TIMES`, or no item matches it. It is
 * used alone and inside the dialog.
 */
const TimeSelect = ({ presentation }: Shown) => (
  <Select presentation={presentation} defaultValue="18:00">
    <SelectTrigger aria-label="Opens at">
      <SelectValue />
    </SelectTrigger>
    <SelectContent>
      {TIMES.map((time) => (
        <SelectItem key={time} value={time}>
          {time}
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
);

/**
 * The presentation goes to the root only; the submenu gets none of its own here. The radio group's
 * default has to equal the value of one of its items, here "all".
 */
const ChannelMenu = ({ presentation }: Shown) => (
  <DropdownMenu presentation={presentation}>
    <DropdownMenuTrigger render={trigger}>Channel</DropdownMenuTrigger>
    <DropdownMenuContent>
      <DropdownMenuItem>Mark as read</DropdownMenuItem>
      <DropdownMenuSub>
        <DropdownMenuSubTrigger>Notifications</DropdownMenuSubTrigger>
        <DropdownMenuSubContent>
          <DropdownMenuRadioGroup defaultValue="all">
            <DropdownMenuLabel>Tell me about</DropdownMenuLabel>
            <DropdownMenuRadioItem value="all">All messages</DropdownMenuRadioItem>
            <DropdownMenuRadioItem value="mentions">Only @mentions</DropdownMenuRadioItem>
          </DropdownMenuRadioGroup>
        </DropdownMenuSubContent>
      </DropdownMenuSub>
      <DropdownMenuSeparator />
      <DropdownMenuItem variant="destructive">Delete channel</DropdownMenuItem>
    </DropdownMenuContent>
  </DropdownMenu>
);

/**
 * The presentation is passed twice, to the dialog and to the select in it, so both follow the same
 * choice. Both footer buttons are `DialogClose`: announcing closes just as cancelling does, and
 * nothing reads the title or the time.
 */
const EventDialog = ({ presentation }: Shown) => (
  <Dialog presentation={presentation}>
    <DialogTrigger render={trigger}>New evening</DialogTrigger>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>New evening</DialogTitle>
        <DialogDescription>Everybody in the workshop hears of it.</DialogDescription>
      </DialogHeader>
      <div className="flex flex-col gap-3">
        <Input aria-label="Title" defaultValue="Sharpening" />
        <TimeSelect presentation={presentation} />
      </div>
      <DialogFooter>
        <DialogClose render={<Button variant="ghost" />}>Cancel</DialogClose>
        <DialogClose render={<Button />}>Announce</DialogClose>
      </DialogFooter>
    </DialogContent>
  </Dialog>
);

const VolumePopover = ({ presentation }: Shown) => (
  <Popover presentation={presentation}>
    <PopoverTrigger render={trigger}>Volume</PopoverTrigger>
    <PopoverContent>
      <PopoverHeader>
        <PopoverTitle>Ines</PopoverTitle>
        <PopoverDescription>How loud you hear her. Nobody else notices.</PopoverDescription>
      </PopoverHeader>
      <Slider aria-label="Volume" defaultValue={80} />
    </PopoverContent>
  </Popover>
);

/**
 * Height and width come from custom properties that are not set here, so the list is no taller
 * than the room it is told of, and scrolls when it is longer.
 */
const FLOATING = `max-h-(--available-height) w-(--anchor-width) overflow-y-auto p-1.25 text-note ${FLOAT} ${SLIDE}`;

/**
 * These parts come from the bindings, not from the `ui` folder, so the field, the popup and the
 * rows are given their classes here. `items` goes in at the root, and the list's child function
 * draws the items it is handed, not `WOODS` itself. The value stays as it came, while key and
 * label are made strings.
 */
const WoodCombobox = ({ presentation }: Shown) => (
  <Combobox presentation={presentation} items={WOODS}>
    <ComboboxInput
      aria-label="Wood"
      placeholder="Which wood?"
      className={`${TEXT_FIELD} ${FIELD_SIZES.default}`}
    />
    <ComboboxContent
      className={popupClasses(
        FLOATING,
        'p-2 *:data-[slot=combobox-header]:px-1 *:data-[slot=combobox-header]:pt-1 *:data-[slot=combobox-header]:pb-2',
        undefined,
      )}
    >
      <ComboboxList>
        {({ items }) =>
          items.map((wood) => (
            <ComboboxItem key={String(wood)} value={wood} className={MENU_ROW}>
              {String(wood)}
            </ComboboxItem>
          ))
        }
      </ComboboxList>
    </ComboboxContent>
  </Combobox>
);

/**
 * All five get the same props by spreading, so a new field in `Shown` reaches them without a
 * change here.
 */
const EachPopup = (shown: Shown) => (
  <div className="flex flex-wrap gap-2">
    <ChannelMenu {...shown} />
    <EventDialog {...shown} />
    <VolumePopover {...shown} />
    <TimeSelect {...shown} />
    <WoodCombobox {...shown} />
  </div>
);

/**
 * The key is the name of the example, the value a component that draws it. The two differ only in
 * the presentation they ask for.
 */
export const examples: Examples = {
  'Bottom sheets': () => <EachPopup presentation="sheet" />,
  'Bottom sheets on small touch screens': () => <EachPopup presentation="auto" />,
};
