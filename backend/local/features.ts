/**
 * What the backend can do beyond talking, folder by folder. Who adds a feature adds its line here.
 *
 * The records remember by these names whose part of the workshop is there.
 */
import { administration } from '#backend/local/administration/feature.ts';
import { audit } from '#backend/local/audit/feature.ts';
import { billing } from '#backend/local/billing/feature.ts';
import { botScreen } from '#backend/local/bot-screen/feature.ts';
import { botThings } from '#backend/local/bot-things/feature.ts';
import { bots } from '#backend/local/bots/feature.ts';
import { firstThings } from '#backend/local/bots/first-things.ts';
import { calls } from '#backend/local/calls/feature.ts';
import { looks } from '#backend/local/community/looks.ts';
import { connectors } from '#backend/local/connectors/feature.ts';
import { environments } from '#backend/local/environments/feature.ts';
import { github } from '#backend/local/github/feature.ts';
import { minds } from '#backend/local/minds/feature.ts';
import { projects } from '#backend/local/projects/feature.ts';
import { projectWords } from '#backend/local/projects/first-words.ts';
import { publishedApps } from '#backend/local/published-apps/feature.ts';
import { reports } from '#backend/local/reports/feature.ts';
import type { Feature } from '#backend/local/shared/feature.ts';
import { toolServer } from '#backend/local/tool-server/feature.ts';

export const features: Record<string, Feature> = {
  // It hears of replies that end with the start of the bots.
  billing,
  // It keeps the files of apps whose bots go, before these do.
  publishedApps,
  bots,
  madeThings: botThings,
  minds,
  botScreen,
  calls,
  projects,
  github,
  environments,
  toolServer,
  connectors,
  administration,
  audit,
  reports,
  botThings: firstThings,
  projectWords,
  looks,
};
