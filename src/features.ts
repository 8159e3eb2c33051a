/** Everything that the client can do, folder by folder. Who adds a feature adds its line here. */
import { ownAccount } from '#src/account/feature.ts';
import { activity } from '#src/activity/feature.tsx';
import { billing } from '#src/billing/feature.ts';
import { botScreen } from '#src/bot-screen/feature.ts';
import { botCard } from '#src/bots/card/feature.ts';
import { botLists } from '#src/bots/lists/feature.ts';
import { botModels } from '#src/bots/models/feature.ts';
import { botSetup } from '#src/bots/setup/feature.ts';
import { botSharing } from '#src/bots/sharing/feature.ts';
import { calls } from '#src/calls/feature.ts';
import { channels } from '#src/channels/feature.tsx';
import { connectors } from '#src/connectors/feature.ts';
import { conversations } from '#src/conversations/feature.ts';
import { drafts } from '#src/drafts/feature.ts';
import { github } from '#src/github/feature.ts';
import { inbox } from '#src/inbox/feature.ts';
import { join } from '#src/join/feature.ts';
import { keys } from '#src/keys/feature.ts';
import { modelKey } from '#src/model-key/feature.ts';
import { newProject } from '#src/new-project/feature.ts';
import { people } from '#src/people/feature.ts';
import { pins } from '#src/pins/feature.tsx';
import { projectContext } from '#src/project-context/feature.ts';
import { projectSettings } from '#src/project-settings/feature.tsx';
import { projects } from '#src/projects/feature.ts';
import { publishedApps } from '#src/published-apps/feature.ts';
import { references } from '#src/references/feature.ts';
import { schedules } from '#src/schedules/feature.tsx';
import { search } from '#src/search/feature.tsx';
import { serverSettings } from '#src/server-settings/feature.ts';
import { servers } from '#src/servers/feature.ts';
import { settings } from '#src/settings/feature.ts';
import { sounds } from '#src/sounds/feature.ts';
import { switcher } from '#src/switcher/feature.tsx';
import { threads } from '#src/threads/feature.tsx';
import type { Feature } from '#src/workspace/regions.ts';

/**
 * Being imported isn't enough: a feature takes part through its entry here. An entry is a plain
 * object that names the regions it fills, as drafts does with one background component and github
 * with a context, a banner, the evidence of pull requests, a project header and a settings
 * section. The array holds the objects themselves, without their folder names, so whoever reads it
 * goes by those regions. The imports are sorted by path, but this list has an order of its own,
 * which is the order anyone walking through it meets the features in. Keep it in mind when adding
 * a line, and list each feature once.
 */
export const features: readonly Feature[] = [
  people,
  botCard,
  botSetup,
  botModels,
  botLists,
  botSharing,
  connectors,
  servers,
  serverSettings,
  channels,
  conversations,
  calls,
  pins,
  threads,
  inbox,
  search,
  keys,
  sounds,
  references,
  projects,
  projectSettings,
  schedules,
  projectContext,
  github,
  newProject,
  switcher,
  activity,
  botScreen,
  settings,
  drafts,
  join,
  ownAccount,
  modelKey,
  billing,
  publishedApps,
];
