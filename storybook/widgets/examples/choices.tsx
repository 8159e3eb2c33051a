/*
 * Shows the components for picking among options: select, listbox, tabs and toggles. They start
 * from default values and get no change handlers, so each keeps its own selection and nothing here
 * reads it. A default has to match the value of an option in the same component. The select and
 * the listbox draw on one list of durations.
 */
import { Bold, Italic, Strikethrough } from 'lucide-react';
import { Listbox, ListboxItem } from '#storybook/src/components/ui/listbox.tsx';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectSeparator,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { Toggle } from '#storybook/src/components/ui/toggle.tsx';
import { ToggleGroup, ToggleGroupItem } from '#storybook/src/components/ui/toggle-group.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Each text is key, value and label in one, so the entries must differ from each other. Both the
 * popper select and the listbox start on '1 hour'; if that entry is reworded, their defaults must
 * follow.
 */
const DURATIONS = ['15 minutes', '1 hour', '8 hours', '24 hours'];

/**
 * Keys such as Select and Tabs are plain property names. They don't shadow the imports, so inside
 * the functions the same words still mean the components.
 */
export const examples: Examples = {
  // Draws the same select twice, once for each way of placing its content, and only the popper one
  // starts on a duration. The position is also part of the aria-label, which gives the two
  // triggers different names. The items after the separator stand outside the labelled group, and
  // the last of them is disabled.
  Select: () => (
    <div className="grid grid-cols-1 gap-2.5">
      {(['item-aligned', 'popper'] as const).map((position) => (
        <Select key={position} defaultValue={position === 'popper' ? '1 hour' : ''}>
          <SelectTrigger aria-label={`Mute for, ${position}`}>
            <SelectValue placeholder="Mute for" />
          </SelectTrigger>
          <SelectContent position={position}>
            <SelectGroup>
              <SelectLabel>For a while</SelectLabel>
              {DURATIONS.map((duration) => (
                <SelectItem key={duration} value={duration}>
                  {duration}
                </SelectItem>
              ))}
            </SelectGroup>
            <SelectSeparator />
            <SelectItem value="forever">Until I turn it back on</SelectItem>
            <SelectItem value="never" disabled>
              Never
            </SelectItem>
          </SelectContent>
        </Select>
      ))}
    </div>
  ),

  // Unlike the select, this has no trigger or content wrapper: the items are direct children of
  // the list. It therefore needs its own aria-label.
  Listbox: () => (
    <Listbox defaultValue="1 hour" aria-label="Mute for">
      {DURATIONS.map((duration) => (
        <ListboxItem key={duration} value={duration}>
          {duration}
        </ListboxItem>
      ))}
    </Listbox>
  ),

  // A trigger and its content are paired by value, so rename both together. The disabled "find"
  // tab has no content, and the second set has triggers only, which suits a plain choice between
  // two values. The third set is vertical.
  Tabs: () => (
    <div className="grid grid-cols-1 gap-5">
      <Tabs defaultValue="create">
        <TabsList variant="line" aria-label="Add a server">
          <TabsTrigger value="create">Create</TabsTrigger>
          <TabsTrigger value="join">Join</TabsTrigger>
          <TabsTrigger value="find" disabled>
            Find a public server
          </TabsTrigger>
        </TabsList>
        <TabsContent value="create">A new place for your people.</TabsContent>
        <TabsContent value="join">Paste the link that you were sent.</TabsContent>
      </Tabs>
      <Tabs defaultValue="text">
        <TabsList aria-label="Channel type">
          <TabsTrigger value="text">Text</TabsTrigger>
          <TabsTrigger value="voice">Voice</TabsTrigger>
        </TabsList>
      </Tabs>
      <Tabs defaultValue="members" orientation="vertical">
        <TabsList variant="line" aria-label="Server">
          <TabsTrigger value="members">Members</TabsTrigger>
          <TabsTrigger value="roles">Roles</TabsTrigger>
        </TabsList>
        <TabsContent value="members">18 of 20 people</TabsContent>
        <TabsContent value="roles">Keyholders</TabsContent>
      </Tabs>
    </div>
  ),

  // Both groups allow several pressed items, so their default is an array even for one value. Only
  // the first sets spacing. The items of the second hold just an icon, so each needs an aria-label
  // to have a name for screen readers.
  Toggle: () => (
    <div className="flex flex-wrap items-center gap-4">
      <Toggle defaultPressed>On</Toggle>
      <Toggle variant="outline">Off</Toggle>
      <ToggleGroup
        multiple
        variant="outline"
        size="sm"
        defaultValue={['free']}
        spacing={2}
        aria-label="Tags"
      >
        <ToggleGroupItem value="free">Free</ToggleGroupItem>
        <ToggleGroupItem value="found">Found</ToggleGroupItem>
        <ToggleGroupItem value="timber">Timber</ToggleGroupItem>
      </ToggleGroup>
      <ToggleGroup multiple variant="outline" size="sm" defaultValue={['bold']} aria-label="Text">
        <ToggleGroupItem value="bold" aria-label="Bold">
          <Bold />
        </ToggleGroupItem>
        <ToggleGroupItem value="italic" aria-label="Italic">
          <Italic />
        </ToggleGroupItem>
        <ToggleGroupItem value="strike" aria-label="Struck out">
          <Strikethrough />
        </ToggleGroupItem>
      </ToggleGroup>
    </div>
  ),
};
