/*
 * Edits who can see a channel or project: everyone, or only picked roles and people. The choice
 * and the picks are held apart in the dialog, and both follow the given access until they are
 * edited here. Rows for roles and for people are built differently but share one way of being
 * ticked, by a subject string. Nothing leaves the dialog before the form is submitted, which hands
 * over one complete access.
 */
import { Shield } from 'lucide-react';
import { useState } from 'react';
import { PersonItem } from '#storybook/src/components/app/finding/destinations.tsx';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import {
  Command,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '#storybook/src/components/ui/command.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import { useEditedList } from '#storybook/src/hooks/use-edited-list.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { memberWords } from '#storybook/src/lib/look/member-words.ts';

/** Whom a channel is for: "user:" and a person's id, or "server:" and the server's, "#" and a role. */
type Access = { readonly private: boolean; readonly viewers: readonly string[] };

/**
 * The first of each pair becomes part of the stored subject, so changing it would no longer match
 * what was saved. The second is shown, and is what a search can find the role by.
 */
const ROLES = [
  ['moderator', 'Moderators'],
  ['billing_admin', 'Billing admins'],
] as const;

type ChannelAccessDialogProps = {
  name: string;
  /**
   * Swaps the word in the texts and leaves out the "#" before the name.
   */
  project: boolean;
  /**
   * Needed only for the subjects of roles, which belong to one server.
   */
  serverId: string;
  access: Access;
  /** Those who may be picked: the owner and the admins see it anyway. */
  people: readonly { id: string; member: MemberLook }[];
  /** What it fails with is shown, and what was picked stays. */
  onSave: (access: Access) => unknown;
  onClose: () => void;
};

/**
 * The default below applies to undefined alone, so an explicit false, for everyone, also holds
 * against a later access.private of true.
 */
export function ChannelAccessDialog({
  name,
  project,
  serverId,
  access,
  people,
  onSave,
  onClose,
}: ChannelAccessDialogProps) {
  // Until it is chosen here, it is as others save it meanwhile.
  const [chosenOnly = access.private, setChosenOnly] = useState<boolean>();
  // Lives here and not in the list, which is unmounted while "Everyone" is chosen: switching there
  // and back keeps the picks. Submitting with "Everyone" sends an empty viewers list instead, so
  // no picks are stored beside a public channel.
  const [picked, pick] = useEditedList(access.viewers);
  const what = project ? 'project' : 'channel';
  // Gives a row its tick and its handler. The subject has to be spelled exactly as in viewers,
  // since it is compared as a plain string. The handler passes on the wanted state: a ticked row
  // asks for false, an unticked one for true.
  const rowOf = (subject: string) => {
    const selected = picked.includes(subject);
    return { selected, onSelect: () => pick(subject, !selected) };
  };

  return (
    <FormDialog
      title={`Who can see ${project ? '' : '#'}${name}`}
      description={
        chosenOnly
          ? `Only the people and roles you pick can see this ${what}. The owner and admins can always see it.`
          : `Everyone in the server can see this ${what}.`
      }
      action="Save"
      ready
      confirm={`Changes who can see ${name}`}
      onSubmit={() => onSave({ private: chosenOnly, viewers: chosenOnly ? picked : [] })}
      onClose={onClose}
    >
      {() => (
        <>
          <SegmentedControl
            aria-label="Who can see it"
            value={chosenOnly ? 'chosen' : 'everyone'}
            onValueChange={(next) => next && setChosenOnly(next === 'chosen')}
          >
            <SegmentedControlItem value="everyone">Everyone</SegmentedControlItem>
            <SegmentedControlItem value="chosen">Chosen people</SegmentedControlItem>
          </SegmentedControl>
          {chosenOnly && (
            <Command className="mt-4 overflow-hidden rounded-lg border">
              <CommandInput
                aria-label="Find someone or a role"
                placeholder="Find someone or a role"
              />
              <CommandList className="max-h-64">
                <CommandEmpty>Nobody by that name is in this server.</CommandEmpty>
                <CommandGroup heading="Roles">
                  {ROLES.map(([role, label]) => {
                    // For a serverId of "s1" the first role gives "server:s1#moderator".
                    const { selected, onSelect } = rowOf(`server:${serverId}#${role}`);
                    return (
                      <CommandItem
                        key={role}
                        value={role}
                        keywords={[label]}
                        checked={selected}
                        onSelect={onSelect}
                      >
                        <Shield className="mx-0.75 text-muted-foreground" />
                        {label}
                      </CommandItem>
                    );
                  })}
                </CommandGroup>
                {people.length > 0 && (
                  <CommandGroup heading="People">
                    {people.map(({ id, member }) => (
                      <PersonItem
                        key={id}
                        value={id}
                        {...memberWords(member)}
                        member={member}
                        {...rowOf(`user:${id}`)}
                      />
                    ))}
                  </CommandGroup>
                )}
              </CommandList>
            </Command>
          )}
          <span className="text-muted-foreground text-note">
            {chosenOnly &&
              (picked.length ? `${picked.length} picked` : 'Only the owner and admins')}
          </span>
        </>
      )}
    </FormDialog>
  );
}
