/*
 * Fills the workspace's regions for projects: each key of the object names a region, and its value
 * holds the entries put there under ids of their own. Most entries are bare components or hooks,
 * while inbox tabs and project tabs also bring labels and functions that read the state of a
 * project or its news. One tab looks back at a region: the context tab depends on what `entriesOf`
 * finds under `projectContext`.
 */
import { FolderKanban, GitPullRequest, Library, ListTodo, SquareKanban } from 'lucide-react';
import { ProjectAttention } from '#src/projects/attention/project-attention.tsx';
import { useAttentionNews } from '#src/projects/attention/use-attention.ts';
import { cardReferences } from '#src/projects/cards/card-references.ts';
import { CardsLink } from '#src/projects/cards/cards-link.tsx';
import { CardsScreen } from '#src/projects/cards/server-cards.tsx';
import { ProjectMadeStrip } from '#src/projects/files/made-strip.tsx';
import { ProjectFiles } from '#src/projects/files/project-files.tsx';
import {
  AnswerForm,
  ChatQuestions,
  QuestionCounter,
  WorkerQuestions,
} from '#src/projects/questions/views.tsx';
import { ContextTab } from '#src/projects/screen/context-tab.tsx';
import {
  ArchiveFromList,
  ArchiveItem,
  ManageProjectItems,
  WorkItems,
} from '#src/projects/screen/menu-items.tsx';
import { ProjectScreen } from '#src/projects/screen/project-screen.tsx';
import { projectShortcuts } from '#src/projects/shortcuts.tsx';
import { Suggestions, WorkerPlan, WorkPills } from '#src/projects/threads/chat-parts.tsx';
import { EnableProject } from '#src/projects/threads/make-project.tsx';
import { PullsTab, ThreadsTab } from '#src/projects/threads/threads-tab.tsx';
import { CardTexts } from '#src/projects/tickets/card-texts.tsx';
import { TicketsTab } from '#src/projects/tickets/tickets-tab.tsx';
import { TakeThreads } from '#src/projects/where/take-threads.ts';
import { wordsBegunIn } from '#src/projects/words-begun-in.ts';
import { entriesOf } from '#src/workspace/features.ts';
import type { Feature } from '#src/workspace/regions.ts';

/** Projects, where people and bots build something together, and the cards of a whole server. */
export const projects: Feature = {
  contexts: { cardText: CardTexts },
  background: { projects: TakeThreads },
  offers: { wordsBegunIn },
  channelKinds: { project: { icon: FolderKanban } },
  channelMenu: { archive: ArchiveFromList },
  aboveChannels: { cards: CardsLink },
  screens: { project: ProjectScreen, cards: CardsScreen },
  references: { card: cardReferences },
  inboxTabs: {
    attention: { label: 'Attention', View: ProjectAttention, useNews: useAttentionNews },
  },
  settingsSections: { 'project-shortcuts': projectShortcuts },

  projectMenu: { work: WorkItems, archive: ArchiveItem, manage: ManageProjectItems },
  projectBands: { enable: EnableProject },
  projectComposer: { suggestions: Suggestions, questions: ChatQuestions },
  projectPills: { work: WorkPills, questions: QuestionCounter },
  projectWorker: { plan: WorkerPlan, questions: WorkerQuestions },
  projectAnswer: { answer: AnswerForm },
  projectThreads: { made: ProjectMadeStrip },
  projectContext: { files: ProjectFiles },
  projectTabs: {
    overview: {
      label: 'Threads',
      icon: ListTodo,
      View: ThreadsTab,
      // With none waiting the count is 0, which gives undefined and so no news at all; with 3 it
      // reads "3 waiting for you".
      news: (project) => (project.waiting() ? `${project.waiting()} waiting for you` : undefined),
    },
    tickets: {
      label: 'Tickets',
      icon: SquareKanban,
      View: TicketsTab,
      // Looks no further than whether `data` is null, so a project without a single ticket counts
      // as filled too.
      isFilled: ({ data }) => data !== null,
    },
    prs: {
      label: 'Pull requests',
      icon: GitPullRequest,
      View: PullsTab,
      // Data alone isn't enough here, unlike for tickets: the project must say that it has pull
      // requests.
      isFilled: (project) => project.hasPulls(),
    },
    context: {
      label: 'Context',
      icon: Library,
      View: ContextTab,
      // The region is looked up inside the function, thus at each call and not while this module
      // loads, when the features may not have been gathered yet.
      isFilled: ({ data }) => data !== null && entriesOf('projectContext').length > 0,
    },
  },
};
