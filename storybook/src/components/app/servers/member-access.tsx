/** What one person or bot can do in a server, where they have it from, and how to change it. */
import { createContext, use, useState } from 'react';
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { PermissionGrant } from '#backend/records/server.ts';
import { ChoiceMenu } from '#storybook/src/components/app/choice-menu.tsx';
import { SettingRow, STACKS } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { useConfirm } from '#storybook/src/components/app/use-confirm.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { shortDate } from '#storybook/src/lib/format-time.ts';
import { permissionLabel, roleSubject, WEIGHTY } from '#storybook/src/lib/permission-text.ts';

/**
 * The role and the moderator flag are separate, and standingOf joins them into one word. The
 * billingAdmin flag plays no part in that word.
 */
export type AccessTarget = {
  readonly id: string;
  readonly name: string;
  readonly role: 'owner' | 'admin' | 'member';
  readonly moderator: boolean;
  readonly billingAdmin?: boolean;
  readonly bot?: boolean;
};

type Role = 'admin' | 'moderator' | 'billing_admin';

type Asker = { readonly id: string; readonly name: string };

type MemberAccessProps = {
  readonly serverId: string;
  readonly target: AccessTarget;
  readonly permissions: readonly PermissionName[];
  /**
   * Holds grants to roles as well as to single people. The subject of each tells them apart.
   */
  readonly grants: readonly PermissionGrant[];
  /** It is the viewer's own. */
  readonly self: boolean;
  /** Which roles the viewer may give and take. */
  readonly roles?: {
    readonly admin: boolean;
    readonly moderator: boolean;
    readonly billingAdmin: boolean;
  };
  /**
   * Decides for each permission whether the viewer may give or take it. When it is left out, no
   * "Take away" button is drawn and the giving section disappears.
   */
  readonly editable?: (permission: PermissionName) => boolean;
  readonly onRole: (role: Role, on: boolean) => void;
  readonly onGrant: (permission: PermissionName, on: boolean) => void;
  /** Who can ask a bot; nothing until that is known. */
  readonly askers?: readonly Asker[] | undefined;
};

/**
 * The keys are also the labels shown in the Roles section, and standingOf may return nothing else.
 */
const STANDINGS = {
  Owner: "The owner can do everything here. That can't be changed.",
  Admin: 'Admins can do everything here except delete the server.',
  Moderator:
    'Moderators get what members get, and what the moderator column on the Roles page turns on.',
  Member: 'What the members column on the Roles page turns on.',
} as const;

/**
 * The first entry ends the question and the second labels its button, as in "Make bob an admin?"
 * with "Make admin".
 */
const ROLE_WORDS: Record<Role, readonly [words: string, action: string]> = {
  admin: ['an admin', 'Make admin'],
  moderator: ['a moderator', 'Make moderator'],
  billing_admin: ['a billing admin', 'Make billing admin'],
};

/** A question that is open already follows what becomes known of them. */
const Askers = createContext<readonly Asker[] | undefined>(undefined);

/**
 * Puts together the role switches, the list of what the target holds and the form for giving more.
 * Each change leaves through onRole or onGrant, and nothing is updated here, so the view changes
 * only when new props arrive. Both giving a role and giving a permission pass through ask first.
 */
export function MemberAccess(props: MemberAccessProps) {
  const { target, self, roles, onRole, onGrant, askers } = props;
  const { name, role, moderator, bot = false } = target;
  const { confirm, element } = useConfirm();
  const standing = standingOf(target);

  /** Bots do it for whoever can ask them, so there is always a question first. */
  function ask(title: string, action: string, run: () => void, weighty: boolean) {
    // The body is an element made at this moment, with name and bot fixed. What may still change,
    // the askers, reaches it through context instead.
    if (bot || weighty)
      confirm({ title, body: <Consequence name={name} bot={bot} />, action, run });
    else run();
  }

  function changeRole(which: Role, on: boolean) {
    const [words, action] = ROLE_WORDS[which];
    const run = () => onRole(which, on);
    // Only giving can raise a question, since taking a role away runs at once. Making a person a
    // moderator isn't weighty and also runs at once, while admin and billing admin ask first. A
    // bot gets the question for any role.
    if (on) ask(`Make ${name} ${words}?`, action, run, which !== 'moderator');
    else run();
  }

  // The owner gets no role switches. The moderator switch is drawn only while the role is
  // "member", so it goes away once someone becomes an admin, and the billing switch is never drawn
  // for bots.
  return (
    <>
      <SettingsSection title="Roles">
        <SettingRow label={standing} hint={STANDINGS[standing]}>
          {bot && !self && <Badge variant="outline">Bot</Badge>}
        </SettingRow>
        {role !== 'owner' && roles?.admin && (
          <RoleSwitch
            label="Admin"
            name={name}
            on={role === 'admin'}
            onChange={(on) => changeRole('admin', on)}
          />
        )}
        {role === 'member' && roles?.moderator && (
          <RoleSwitch
            label="Moderator"
            name={name}
            on={moderator}
            onChange={(on) => changeRole('moderator', on)}
          />
        )}
        {role !== 'owner' && !bot && roles?.billingAdmin && (
          <RoleSwitch
            label="Billing admin"
            name={name}
            on={target.billingAdmin ?? false}
            onChange={(on) => changeRole('billing_admin', on)}
          />
        )}
      </SettingsSection>
      <Held {...props} />
      <Give
        {...props}
        onGive={(permission, done) =>
          ask(
            `Let ${name} ${permissionLabel(permission).toLowerCase()}?`,
            'Give',
            () => {
              onGrant(permission, true);
              // Clears the choice in the form only once the grant has been sent, so it stays put
              // while a question is open.
              done();
            },
            WEIGHTY.has(permission),
          )
        }
      />
      <Askers value={askers}>{element}</Askers>
    </>
  );
}

type RoleSwitchProps = {
  readonly label: string;
  readonly name: string;
  readonly on: boolean;
  readonly onChange: (on: boolean) => void;
};

/**
 * Keeps no state of its own. The switch shows what on says, so it turns only when the caller
 * passes a new value.
 */
export const RoleSwitch = ({ label, name, on, onChange }: RoleSwitchProps) => (
  <SettingSwitch
    label={label}
    checked={on}
    confirm={`Changes what ${name} may do here`}
    onCheckedChange={onChange}
  />
);

/**
 * Owner and admin are checked before the moderator flag, so an admin who is also flagged as
 * moderator counts as "Admin".
 */
function standingOf({ role, moderator }: AccessTarget): keyof typeof STANDINGS {
  if (role === 'owner') return 'Owner';
  if (role === 'admin') return 'Admin';
  return moderator ? 'Moderator' : 'Member';
}

/**
 * Finds a grant made to this target alone, and never one that comes through a role. Held uses it
 * to offer "Take away", and Give uses it to leave out what was already given this way.
 */
const givenTo = ({ grants, target }: MemberAccessProps, permission: PermissionName) =>
  grants.find((grant) => grant.permission === permission && grant.subject === `user:${target.id}`);

/** Every way in which they have a permission. */
function sourcesOf(props: MemberAccessProps, permission: PermissionName): string[] {
  const { serverId, target, grants, self } = props;
  // Owners and admins have every permission by their role, so the grants aren't searched and the
  // answer is one source, such as "From Admin".
  if (target.role !== 'member') return [`From ${standingOf(target)}`];
  const own = givenTo(props, permission);
  const has = (role: 'member' | 'moderator') =>
    grants.some(
      (grant) => grant.permission === permission && grant.subject === roleSubject(serverId, role),
    );
  // A grant may lack its giver or its date. Each part is then an empty string, and the sentence
  // still reads well without it.
  const by = own?.by ? ` by ${own.by}` : '';
  const on = own?.at ? ` on ${shortDate(own.at)}` : '';
  // Sources add up, as a moderator also has what members get. A moderator with a grant of their
  // own for something both roles hold gets three entries, in the order own, Moderator, Members. An
  // empty list means they don't have the permission.
  return [
    ...(own ? [`Given to ${self ? 'you' : target.name} alone${by}${on}`] : []),
    ...(target.moderator && has('moderator') ? ['From Moderator'] : []),
    ...(has('member') ? ['From Members'] : []),
  ];
}

function Held(props: MemberAccessProps) {
  const { target, permissions, self, editable, onGrant } = props;
  // Keeps the order of permissions and drops those with no source, so a row always has a hint to
  // show.
  const rows = permissions
    .map((permission) => ({ permission, sources: sourcesOf(props, permission) }))
    .filter(({ sources }) => sources.length > 0);
  return (
    <SettingsSection title={`What ${self ? 'you' : target.name} can do`}>
      {rows.map(({ permission, sources }) => {
        const label = permissionLabel(permission);
        // Starts with "Take", and replace changes only the first match, so the confirm text
        // becomes "Takes …" with the label left alone.
        const take = `Take ${label.toLowerCase()} from ${target.name}`;
        return (
          <SettingRow
            key={permission}
            label={label}
            hint={sources.join(' · ')}
            className="min-h-12 py-1.5!"
          >
            {givenTo(props, permission) && editable?.(permission) && (
              <Button
                size="sm"
                variant="ghost"
                aria-label={take}
                data-agent-confirm={take.replace('Take', 'Takes')}
                className="-me-2.5 text-muted-foreground"
                onClick={() => onGrant(permission, false)}
              >
                Take away
              </Button>
            )}
          </SettingRow>
        );
      })}
      {!rows.length && (
        <p>{self ? 'You' : target.name} can read and talk here, and nothing more.</p>
      )}
    </SettingsSection>
  );
}

type GiveProps = MemberAccessProps & {
  /**
   * The caller must call done once the permission is given, which empties the menu again.
   */
  readonly onGive: (permission: PermissionName, done: () => void) => void;
};

function Give({ onGive, ...props }: GiveProps) {
  const { target, permissions, editable } = props;
  const [chosen, setChosen] = useState('');
  // Offers what the viewer may edit and the target doesn't hold by a grant of their own. A
  // permission that comes only from a role is still offered, since a grant to one person outlasts
  // a change of role.
  const open = permissions.filter(
    (permission) => editable?.(permission) && !givenTo(props, permission),
  );
  if (!open.length) return null;
  const items = open.map((permission) => ({
    value: permission,
    label: permissionLabel(permission),
  }));
  // Looks the choice up in the current list instead of trusting the stored string. If the chosen
  // permission leaves the list, this becomes undefined, the menu shows its placeholder value and
  // the button is disabled.
  const permission = open.find((each) => each === chosen);
  const label = `Permission to give ${target.name}`;
  return (
    <SettingsSection
      title="Give a permission"
      description={`To ${target.name} alone. It stays if their role changes.`}
    >
      <SettingRow label={label} className={STACKS}>
        <div className="flex min-w-0 items-center gap-2">
          <ChoiceMenu
            label={label}
            className="w-52 @max-[40rem]/settings:flex-1"
            items={items}
            value={permission ?? ''}
            onValueChange={setChosen}
            placeholder="Choose one"
          />
          <Button
            variant="outline"
            disabled={!permission}
            data-agent-confirm={`Changes what ${target.name} may do here`}
            onClick={() => permission && onGive(permission, () => setChosen(''))}
          >
            Give
          </Button>
        </div>
      </SettingRow>
    </SettingsSection>
  );
}

function Consequence({ name, bot }: { name: string; bot: boolean }) {
  // Read from context so that a question opened before the askers were known fills in once they
  // arrive.
  const askers = use(Askers);
  if (!bot) return `${name} can do this once it's given. You can take it back here.`;
  const words = `People who can ask ${name} can use what it holds. `;
  // Undefined means not known yet, while an empty list is a real answer and gets its own sentence
  // below.
  if (!askers) return `${words}Checking who that is…`;
  if (!askers.length) return `${words}Nobody but its maker can ask it now.`;
  return (
    <>
      {words}They are:
      <ul className="mx-auto mt-1 max-h-48 w-fit list-disc overflow-y-auto ps-5 text-start sm:mx-0">
        {askers.map(({ id, name: asker }) => (
          <li key={id}>
            <bdi>{asker}</bdi>
          </li>
        ))}
      </ul>
    </>
  );
}
