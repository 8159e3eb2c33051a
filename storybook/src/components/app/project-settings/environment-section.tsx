/** What the computers of a project's bots run with: every field saves by itself. */
import { Fragment, useId } from 'react';
import type { Environment, EnvironmentChoice } from '#backend/records/environment.ts';
import { cleanHost } from '#common/environment.ts';
import { mergeLists } from '#common/merge-lists.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { ChoiceField } from '#storybook/src/components/app/project-settings/choice-field.tsx';
import {
  type EnvironmentSettings,
  locksOf,
} from '#storybook/src/components/app/project-settings/environment-settings.ts';
import { SavedText } from '#storybook/src/components/app/project-settings/saved-text.tsx';
import { Secrets } from '#storybook/src/components/app/project-settings/secrets.tsx';
import {
  AddRow,
  LOCKED,
  Locked,
  Section,
} from '#storybook/src/components/app/project-settings/setting-lists.tsx';
import { useSavedChoice } from '#storybook/src/components/app/project-settings/use-saved.ts';
import { Label } from '#storybook/src/components/ui/label.tsx';
import { SelectItem } from '#storybook/src/components/ui/select.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';

type EnvironmentSectionProps = {
  readonly env: EnvironmentSettings;
  /** The person may not edit the project at all. */
  readonly disabled: boolean;
};

/**
 * Lays out the picker and the fields of the chosen environment. Domains and variables are merged
 * into the list as it is at the time of saving, through onEdit, while the network choice, the
 * package switch and the setup script replace their value through onSave.
 */
export function EnvironmentSection({ env, disabled }: EnvironmentSectionProps) {
  // The locks differ on purpose of the part: with a shared environment the person can't edit, the
  // fields lock but the picker stays open, so another can be picked. Secrets follow their own
  // access flag when access is given.
  const locks = locksOf(env, disabled);
  // The network mode is the saved one, so the package and domain fields appear once env.value says
  // limited, not at the moment of picking.
  const { domains, network, setup, variables } = env.value;
  return (
    <div
      data-agent-confirm="Changes what these bots run with"
      className="flex min-w-0 flex-col gap-5"
    >
      {!disabled && locks.environment && <Locked text={LOCKED.environment} />}
      {env.picker && <PickerField picker={env.picker} disabled={locks.environment} />}
      {/* Others are other fields: none tells of what was saved in the one before. */}
      <Fragment key={chosenIn(env.picker)}>
        <NetworkField env={env} disabled={locks.fields} />
        {network === 'limited' && (
          <>
            <PackagesField env={env} disabled={locks.fields} />
            <SavedText
              id="project-domains"
              label="Allowed domains"
              mono
              rows={3}
              maxLength={6_000}
              placeholder={'api.example.com\n*.example.org'}
              help="One a line. *.example.org takes in its subdomains."
              value={domains.join('\n')}
              disabled={locks.fields}
              onSave={async (text, over) => {
                // Both texts are parsed before anything is sent, so one bad domain throws here and
                // no part of the edit is saved.
                const [before, next] = [readDomains(over), readDomains(text)];
                // The inner domains is the list at the time of the edit and hides the rendered
                // one. Merging against it, with the older text as the base, keeps what others
                // changed meanwhile.
                await env.onEdit(({ domains }) => ({ domains: mergeLists(before, next, domains) }));
              }}
            />
          </>
        )}
        <SavedText
          id="project-variables"
          label="Environment variables"
          mono
          confidential
          rows={4}
          maxLength={16_000}
          placeholder="KEY=value"
          help="One KEY=value a line. Everyone in the project can read these, so keep keys and tokens in network secrets."
          value={variables}
          disabled={locks.fields}
          onSave={(text, over) =>
            env.onEdit((now) => ({ variables: mergeLines(over, text, now.variables) }))
          }
        />
        <Secrets env={env} disabled={locks.secrets} locked={!disabled && locks.secrets} />
        <SavedText
          id="project-setup"
          label="Setup script"
          mono
          rows={5}
          maxLength={16_000}
          placeholder="curl -fsSL https://example.com/install.sh | bash"
          help="Bash, run as root each time a sandbox starts, before the bot’s first command. The sandbox is Debian with Node, Python and git."
          value={setup}
          disabled={locks.fields}
          onSave={(text) => env.onSave({ setup: text })}
        />
      </Fragment>
      <p className="text-muted-foreground text-note">
        A sandbox picks up changes the next time it starts. Sandboxes sleep after 10 quiet minutes.
      </p>
    </div>
  );
}

/**
 * Takes one domain a line or several with commas, and skips blanks: "api.example.com,
 * ,*.example.org" gives two pieces to check. An empty text gives an empty list, which clears the
 * domains.
 */
function readDomains(text: string): string[] {
  return text
    .split(/[\n,]/)
    .map((piece) => piece.trim())
    .filter(Boolean)
    .map((piece) => {
      const host = cleanHost(piece);
      // The message names the piece as it was typed, so the person can find it among many lines.
      if (!host) throw new Error(`${piece} isn’t a domain, like api.example.com.`);
      return host;
    });
}

/**
 * Merges line by line, so two people who edit different variables both keep their work. An empty
 * text splits into one empty line rather than none; the trim takes off blank lines this can leave
 * at either end.
 */
const mergeLines = (older: string, made: string, now: string): string =>
  mergeLists(older.split('\n'), made.split('\n'), now.split('\n')).join('\n').trim();

/** Stands for the project's own setup. */
const PROJECT_OWN = 'project';

/**
 * Gives the id of a shared environment, or PROJECT_OWN when there is no picker, nothing is
 * current, or the current one is the project's own. It serves both as the picker's value and as
 * the key that remounts the fields, so the two agree on what counts as a switch.
 */
const chosenIn = (picker: EnvironmentSettings['picker']) =>
  picker?.current && !picker.current.own ? picker.current.id : PROJECT_OWN;

type PickerFieldProps = {
  readonly picker: NonNullable<EnvironmentSettings['picker']>;
  readonly disabled: boolean;
};

/**
 * Picks the environment a project runs with and can create a new one. The saved choice goes
 * through useSavedChoice, which supplies the pending flag that locks the picker and the error
 * shown under it.
 */
export function PickerField({ picker, disabled }: PickerFieldProps) {
  const { options, onPick, onCreate } = picker;
  // The project's own environment is treated as no choice, so it isn't listed a second time beside
  // the fixed item for it.
  const current = picker.current?.own ? undefined : picker.current;
  // PROJECT_OWN exists for the select alone; onPick gets undefined in its place.
  const choice = useSavedChoice(chosenIn(picker), (id) =>
    onPick(id === PROJECT_OWN ? undefined : id),
  );
  // The current environment may be missing from the options. With options a and b and c in use,
  // the list becomes c, a, b, so that the select has an item for its value. The added entry is
  // labeled as the server's.
  const isListed = !current || options.some(({ id }) => id === current.id);
  const choices: readonly EnvironmentChoice[] = isListed
    ? options
    : [{ id: current.id, name: current.name, owner: 'server' }, ...options];
  return (
    <Section
      title="Environment"
      help="The setup this project’s bots run with. A thread can have its own, and the server’s environments can be shared across projects."
    >
      <ChoiceField
        name="Environment"
        value={choice.value}
        disabled={disabled || choice.pending}
        error={choice.error}
        onValueChange={(id) => void choice.pick(id)}
      >
        <SelectItem value={PROJECT_OWN}>This project’s own setup</SelectItem>
        {choices.map(({ id, name, owner }) => (
          <SelectItem key={id} value={id}>
            {`${name} · ${owner === 'server' ? 'Server' : 'Yours'}`}
          </SelectItem>
        ))}
      </ChoiceField>
      {current?.canEdit === false && (
        <Locked text="You can use this environment but can’t change it. Ask its owner, or pick another." />
      )}
      {!disabled && (
        <AddRow
          fields={[{ id: 'name', label: 'New environment name', placeholder: 'Staging' }]}
          button="New environment"
          onAdd={([name = '']) => onCreate(name.trim())}
        />
      )}
    </Section>
  );
}

/**
 * The order of the keys is the order in the picker. The Record type makes the compiler ask for an
 * entry here when a network mode is added.
 */
const NETWORK: Record<Environment['network'], { label: string; help: string }> = {
  full: { label: 'Full', help: 'Bots can reach any site.' },
  limited: {
    label: 'Limited',
    help: 'Bots can reach GitHub, the package registries if you allow them, and the domains you list.',
  },
  none: {
    label: 'None',
    help: "Bots can reach GitHub only. Use this for work that shouldn't leave the sandbox.",
  },
};

/**
 * Saves the mode as soon as it is picked. The help text follows the same value the picker shows.
 * The cast holds because the items are built from the keys of NETWORK.
 */
export function NetworkField({ env, disabled }: EnvironmentSectionProps) {
  const choice = useSavedChoice(env.value.network, (network) => env.onSave({ network }));
  return (
    <ChoiceField
      label="Network access"
      name="Network access"
      value={choice.value}
      disabled={disabled || choice.pending}
      error={choice.error}
      help={NETWORK[choice.value].help}
      onValueChange={(network) => void choice.pick(network as Environment['network'])}
    >
      {Object.entries(NETWORK).map(([value, { label }]) => (
        <SelectItem key={value} value={value}>
          {label}
        </SelectItem>
      ))}
    </ChoiceField>
  );
}

/**
 * Shown while the network is limited. It saves like the pickers do, but a switch has no place for
 * an error, so the error stands below it.
 */
function PackagesField({ env, disabled }: EnvironmentSectionProps) {
  // One id ties the label to the switch, the other ties the explanation to it for screen readers.
  const [id, hint] = [useId(), useId()];
  const choice = useSavedChoice(env.value.packageManagers, (packageManagers) =>
    env.onSave({ packageManagers }),
  );
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <Label htmlFor={id} className="wrap-anywhere">
            Allow package managers
          </Label>
          <p id={hint} className="text-pretty text-muted-foreground text-note">
            The public registries of npm, PyPI, RubyGems and Go, crates.io, and Debian’s packages.
          </p>
        </div>
        <Switch
          id={id}
          aria-describedby={hint}
          checked={choice.value}
          disabled={disabled || choice.pending}
          onCheckedChange={(on) => void choice.pick(on)}
        />
      </div>
      <FormError>{choice.error}</FormError>
    </div>
  );
}
