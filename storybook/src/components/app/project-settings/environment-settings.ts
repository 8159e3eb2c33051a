import type {
  Environment,
  EnvironmentChoice,
  EnvironmentLists,
  EnvironmentRef,
  NetworkSecret,
} from '#backend/records/environment.ts';
import type { Project } from '#backend/records/project.ts';
import type { ConnectorActions } from '#storybook/src/components/app/project-connectors/connector-actions.ts';

type EnvironmentPicker = {
  /** Nothing while the project runs with a setup of its own. */
  readonly current: EnvironmentRef | undefined;
  readonly options: readonly EnvironmentChoice[];
  /** Nothing stands for the project's own setup. */
  readonly onPick: (id: string | undefined) => Promise<unknown>;
  readonly onCreate: (name: string) => Promise<unknown>;
};

export type EnvironmentChange = Partial<Environment>;
export type NewSecret = Omit<NetworkSecret, 'id'> & { readonly value: string };

/** What bots of a project run with, and what the person can do about it. Each fails with a sentence. */
export type EnvironmentSettings = {
  readonly value: Environment;
  readonly secrets: readonly NetworkSecret[];
  readonly access?: Project['access'] | undefined;
  readonly onSave: (change: EnvironmentChange) => Promise<unknown>;
  /** Changes lists as they are by then: what others add to them at the same moment stays. */
  readonly onEdit: (edit: (now: EnvironmentLists) => Partial<EnvironmentLists>) => Promise<unknown>;
  readonly onAddSecret: (secret: NewSecret) => Promise<unknown>;
  readonly onRemoveSecret: (id: string) => Promise<unknown>;
  readonly connectors?: ConnectorActions | undefined;
  readonly picker?: EnvironmentPicker | undefined;
};

/** Which parts of it the person may change; `disabled` keeps them from all of the project. */
export function locksOf({ access, picker }: EnvironmentSettings, disabled: boolean) {
  const environment = disabled || access?.environment === false;
  const fields = environment || picker?.current?.canEdit === false;
  return {
    environment,
    fields,
    secrets: access ? disabled || !access.secrets : fields,
    connectors: disabled || access?.connectors === false,
  };
}
