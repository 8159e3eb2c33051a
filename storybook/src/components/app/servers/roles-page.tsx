/** What each role of a server can do, and switches for those that can be changed. */
import type { PermissionName } from '#backend/permission-names/index.ts';
import type { PermissionGrant } from '#backend/records/server.ts';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { useConfirm } from '#storybook/src/components/app/use-confirm.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import {
  grouped,
  permissionLabel,
  roleSubject,
  WEIGHTY,
} from '#storybook/src/lib/permission-text.ts';

type Role = 'member' | 'moderator';

type RolesPageProps = {
  readonly serverId: string;
  readonly permissions: readonly PermissionName[];
  /** Nothing until they are known. */
  readonly grants: readonly PermissionGrant[] | undefined;
  /**
   * Asked for every moderator and member switch; false locks it at whatever it shows.
   */
  readonly editable: (permission: PermissionName, role: Role) => boolean;
  readonly onChange: (permission: PermissionName, role: Role, on: boolean) => void;
};

/**
 * Used in the confirmation's title and in the labels of the switches, so both name a role alike.
 */
const PLURAL = { member: 'members', moderator: 'moderators' } as const;

const NAMES = 'wrap-anywhere h-8.5 font-medium text-caption text-muted-foreground';
/**
 * Each group has a table of its own. Header and body cells share these fixed widths, which keeps
 * the columns in line from one table to the next.
 */
const SWITCHES = 'w-21.5 text-center last:w-23 last:pe-1.5';
/** Both can do everything: where it is narrow, that goes without saying. */
const FIXED = '@max-[32rem]/settings:hidden';

/**
 * The switches are drawn from grants and keep no state. A press goes through change to onChange,
 * and the switch moves once the parent passes new grants, so cancelling the confirmation leaves it
 * where it was.
 */
export function RolesPage({ serverId, permissions, grants, editable, onChange }: RolesPageProps) {
  const { confirm, element } = useConfirm();
  // A role holds a permission when one grant has both that permission and the subject roleSubject
  // makes for this server and role. Without grants the answer is false.
  const holds = (role: Role, permission: PermissionName) =>
    !!grants?.some(
      (grant) => grant.permission === permission && grant.subject === roleSubject(serverId, role),
    );

  // Turning off goes through at once, and so does turning on a permission that isn't in WEIGHTY.
  // Only turning on a weighty one asks first, and then onChange runs from the confirmation alone.
  function change(permission: PermissionName, role: Role, on: boolean) {
    if (!on || !WEIGHTY.has(permission)) {
      onChange(permission, role, on);
      return;
    }
    confirm({
      title: `Let ${PLURAL[role]} ${permissionLabel(permission).toLowerCase()}?`,
      body: "Each of them can do this once it's on. You can turn it off again here.",
      action: 'Turn on',
      run: () => onChange(permission, role, true),
    });
  }

  // Until grants are known, grouped gets an empty list. Otherwise every moderator and member
  // switch would show as off, and could be pressed, before anyone knew how it stood.
  return (
    <div data-setting="server-roles" className="flex min-w-0 flex-col gap-6.5">
      <p className="wrap-anywhere -my-2.5 text-pretty text-muted-foreground">
        What each role can do here. The owner and admins can do it all. To give one person or bot a
        permission, open them on the People page.
      </p>
      {!grants && <p role="status">Loading…</p>}
      {grouped(grants ? permissions : []).map((section) => (
        <SettingsSection key={section.group} title={section.group} table>
          <table className="w-full table-fixed">
            <thead>
              <tr className={NAMES}>
                <th className="ps-4 text-start font-medium">Permission</th>
                <th className={`${SWITCHES} ${FIXED} font-medium`}>Owner</th>
                <th className={`${SWITCHES} ${FIXED} font-medium`}>Admins</th>
                <th className={`${SWITCHES} font-medium`}>Moderators</th>
                <th className={`${SWITCHES} font-medium`}>Members</th>
              </tr>
            </thead>
            <tbody>
              {section.permissions.map((permission) => {
                const label = permissionLabel(permission);
                // A grant to members covers moderators as well. With that grant alone, both
                // switches show on and the moderators' one is locked. Once it is taken away, the
                // moderators' switch falls back to their own grant: on if there is one, off if
                // not.
                const all = holds('member', permission);
                // The owner and admin switches are locked on without a look at grants. Their cells
                // carry the same hiding class as their headers; if only one of the two had it, the
                // narrow table would have its columns out of step.
                return (
                  <tr key={permission} className="h-9.25 border-t">
                    <th scope="row" className="wrap-anywhere ps-4 text-start font-normal">
                      {label}
                    </th>
                    {['the owner', 'admins'].map((who) => (
                      <td key={who} className={`${SWITCHES} ${FIXED}`}>
                        <Switch
                          checked
                          disabled
                          aria-label={`${label} for ${who}, can't change`}
                          className="align-middle"
                        />
                      </td>
                    ))}
                    {(['moderator', 'member'] as const).map((role) => (
                      <td key={role} className={SWITCHES}>
                        <Switch
                          aria-label={`${label} for ${PLURAL[role]}`}
                          checked={all || holds(role, permission)}
                          // A moderator is a member, too.
                          disabled={(role === 'moderator' && all) || !editable(permission, role)}
                          data-agent-confirm={`Changes what ${PLURAL[role]} may do here`}
                          onCheckedChange={(on) => change(permission, role, on)}
                          className="align-middle"
                        />
                      </td>
                    ))}
                  </tr>
                );
              })}
            </tbody>
          </table>
        </SettingsSection>
      ))}
      {element}
    </div>
  );
}
