/** People and bots to pick from, of whom there may be thousands. */
import { Check } from 'lucide-react';
import { useRef } from 'react';
import { PersonLine } from '#storybook/src/components/app/finding/destinations.tsx';
import { LoadFailedLine } from '#storybook/src/components/app/load-failed.tsx';
import {
  Command,
  CommandEmpty,
  CommandInput,
  CommandItems,
  CommandList,
} from '#storybook/src/components/ui/command.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { memberWords } from '#storybook/src/lib/look/member-words.ts';
import { rank } from '#storybook/src/lib/rank.ts';

export type PickerRow = { readonly id: string; readonly member: MemberLook };

type PickerGroup = {
  readonly heading: string;
  /** Nothing while they load. */
  readonly rows: readonly PickerRow[] | undefined;
};

export type PickerLoading = {
  readonly failed?: boolean | undefined;
  readonly retrying?: boolean | undefined;
  readonly onRetry?: (() => void) | undefined;
};

type PickablePeopleProps = PickerLoading & {
  readonly label: string;
  readonly groups: readonly PickerGroup[];
  readonly picked: readonly string[];
  readonly onToggle: (id: string) => void;
  /** What couldn't be loaded, in words. */
  readonly what: string;
  /** Stands in place of rows once all have loaded. */
  readonly nobody: string;
};

export function PickablePeople({
  label,
  groups,
  picked,
  onToggle,
  what,
  nobody,
  failed = false,
  retrying,
  onRetry,
}: PickablePeopleProps) {
  const search = useRef<HTMLInputElement>(null);
  const members = new Map(
    groups.flatMap(({ rows = [] }) => rows.map(({ id, member }) => [id, member])),
  );
  const [people] = groups;
  const isLoaded = people?.rows !== undefined;
  // People who come in above the bots would leave the highlight, and what Enter picks, on a bot.
  const shown = isLoaded || failed ? groups : [];
  return (
    <Command
      filter={({ label, keywords = [] }, query) => rank(query, [label, ...keywords])}
      items={shown
        .filter(({ rows }) => rows?.length)
        .map(({ heading, rows = [] }) => ({
          type: 'group',
          label: heading,
          items: rows.map(({ id, member }) => ({ value: id, ...memberWords(member) })),
        }))}
      onAction={(id) => {
        onToggle(String(id));
        // The next name is typed over the last one.
        search.current?.select();
      }}
      className="overflow-hidden rounded-lg border"
    >
      <CommandInput ref={search} aria-label={label} placeholder={label} />
      {/* As high for one as for many: the dialog would jump with every letter. */}
      <div className="flex h-72 flex-col">
        <CommandList className="flex-initial">
          {({ items }) => (
            <CommandItems items={items}>
              {({ value }) => {
                const member = members.get(String(value));
                return member && <Row member={member} picked={picked.includes(String(value))} />;
              }}
            </CommandItems>
          )}
        </CommandList>
        {failed && !isLoaded ? (
          <LoadFailedLine what={what} retrying={retrying} onRetry={onRetry} className="px-4 py-3" />
        ) : (
          <CommandEmpty>{isLoaded ? nobody : 'Loading…'}</CommandEmpty>
        )}
      </div>
    </Command>
  );
}

const Row = ({ member, picked }: { member: MemberLook; picked: boolean }) => (
  <>
    <PersonLine member={member} />
    {picked && (
      <>
        <span className="sr-only">, picked</span>
        <Check className="ms-auto text-primary" />
      </>
    )}
  </>
);

/** Takes a row in, or out again. Nobody new gets in once there are `max`. */
export function togglePicked(picked: readonly string[], id: string, max: number) {
  if (picked.includes(id)) return picked.filter((each) => each !== id);
  return picked.length < max ? [...picked, id] : picked;
}
