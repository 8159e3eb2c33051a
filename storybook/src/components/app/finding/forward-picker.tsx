/*
 * Shows a dialog of direct messages and channels and reports the one picked, as an id with a
 * label. Two structures are built from the same props on each render: a map from id to label and
 * drawn line, and groups of plain data for the command list to filter. The id ties them together,
 * being both the key of the map and the `value` of an item.
 */
import type { ReactNode } from 'react';
import { ChannelLine, PersonLine } from '#storybook/src/components/app/finding/destinations.tsx';
import {
  CommandDialog,
  CommandEmpty,
  CommandInput,
  CommandItems,
  CommandList,
} from '#storybook/src/components/ui/command.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { memberWords } from '#storybook/src/lib/look/member-words.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';
import { rank } from '#storybook/src/lib/rank.ts';

type ForwardPickerProps = {
  /** The `label` is what the person is told afterwards: a group's name, or "@" and a person's. */
  dms: readonly { id: string; member: MemberLook; label?: string }[];
  channels: readonly { id: string; name: string; server: string; mark?: Mark | null }[];
  /** Not all of them are there yet. */
  loading?: boolean;
  /** In place of those that couldn't be loaded. */
  failure?: ReactNode;
  onPick: (id: string, label: string) => void;
  onClose: () => void;
};

type Goal = { label: string; line: ReactNode };

export function ForwardPicker({
  dms,
  channels,
  loading = false,
  failure,
  onPick,
  onClose,
}: ForwardPickerProps) {
  // Both kinds share one map, so an id has to be unique across them: a channel with the id of a DM
  // would replace its entry. A channel named `general` gets the label `#general`.
  const goals = new Map<string, Goal>([
    ...dms.map(({ id, member, label = member.name }): [string, Goal] => [
      id,
      { label, line: <PersonLine member={member} /> },
    ]),
    ...channels.map(({ id, ...channel }): [string, Goal] => [
      id,
      { label: `#${channel.name}`, line: <ChannelLine {...channel} /> },
    ]),
  ]);
  // These words are for searching, apart from the labels above. A channel is found by its own name
  // or by its server's, as the filter ranks the label and the keywords together.
  const groups = [
    {
      label: 'Direct messages',
      items: dms.map(({ id, member }) => ({ value: id, ...memberWords(member) })),
    },
    {
      label: 'Text channels',
      items: channels.map(({ id, name, server }) => ({
        value: id,
        label: name,
        keywords: [server],
      })),
    },
  ];
  // The dialog is open for as long as it is mounted, so the parent has to remove it on `onClose`.
  // The empty message waits for loading to end, since a match may still arrive.
  return (
    <CommandDialog
      data-conversations=""
      title="Forward to"
      description="Pick a DM or channel to forward the message to"
      open
      onOpenChange={(open) => open || onClose()}
      filter={({ label, keywords = [] }, query) => rank(query, [label, ...keywords])}
      items={groups
        .filter(({ items }) => items.length > 0)
        .map((group) => ({ type: 'group', ...group }))}
      onAction={(id) => {
        // Asks to close first, so that what `onPick` does comes after it.
        onClose();
        onPick(id, goals.get(id)?.label ?? '');
      }}
    >
      <CommandInput aria-label="Forward to" placeholder="Forward to…" />
      <CommandList>
        {({ items }) => (
          <CommandItems items={items}>
            {({ value, label }) => (
              <span
                data-agent-confirm={`Forwards this message to ${label} as you`}
                className="contents"
              >
                {goals.get(String(value))?.line}
              </span>
            )}
          </CommandItems>
        )}
      </CommandList>
      {!loading && <CommandEmpty>Nothing by that name.</CommandEmpty>}
      {failure}
    </CommandDialog>
  );
}
