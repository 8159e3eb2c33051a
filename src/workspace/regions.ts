/**
 * Every place on screen and behind it that features fill, in its order.
 *
 * The frame knows no feature: a new one adds its folder, and its entry to `src/features.ts`. A place
 * that nobody fills stays empty, and what would lead there doesn't show.
 */
import type { LucideIcon } from 'lucide-react';
import type { ComponentType, ReactNode } from 'react';
import type { RoomBot } from '#backend/records/bot.ts';
import type { ChannelRecord, ChannelType } from '#backend/records/channel.ts';
import type { DmRecord } from '#backend/records/dm.ts';
import type { Release } from '#common/releases.ts';
import type { Reference, ReferenceKind } from '#common/texts/references.ts';
import type { ChatSource } from '#src/new-project/chat-source.ts';
import type { ProjectView } from '#src/projects/project-view.ts';
import type { OpenChannel, Place } from '#src/workspace/place-store.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** Stands in place of `otherwise`, beside it or around it; without anything to show, it gives it back. */
export type Replacement<Given = unknown> = ComponentType<Given & { otherwise: ReactNode }>;

/** A column beside the main pane. The first of them that is open shows. */
export type SidePanel = { useOpen(): boolean; View: ComponentType };

export type ChannelButton = ComponentType<{ channel: OpenChannel }>;

/** Its items begin with a separator; the menu hides one that has nothing above it. */
type MenuPart<Given> = ComponentType<Given>;

export type ChannelKind = {
  icon: LucideIcon;
  /**
   * What pressing it does; without it, its conversation opens. With `stay`, the person goes on with
   * what they see.
   */
  open?(channel: ChannelRecord, options?: { stay?: boolean }): void;
  /** What the person is asked before a bot presses it. */
  confirm?: string;
  /** What stands under its row, as the people of a call. */
  Below?: ComponentType<{ channel: ChannelRecord }>;
  /** People are in it: its row stays when its group is folded. */
  useBusy?(channel: ChannelRecord): boolean;
};

export type ReferenceSource = {
  /** What the typed query may mean, best first. */
  search?(query: string, place: Place): Reference[];
  resolve(id: string, place: Place): ReferenceLook | undefined;
  open?(id: string, place: Place): void;
  /** Tells when more is known of what was looked up, beyond what the place tells. */
  watch?(notify: () => void): Release;
};

type ReferenceLook = {
  label: string;
  member?: MemberLook;
  mark?: ChannelRecord['mark'];
  missing?: boolean;
};

export type SwitcherRow = {
  label: string;
  icon: ComponentType<{ className?: string }>;
  /** Further words that find it. */
  keywords?: string[];
  /** The keys that do the same. */
  keys?: string;
  /** What a bot that runs it has to ask first. */
  confirm?: string;
} & ({ onRun(): void; items?: undefined } | { items: (SwitcherRow & { id: string })[] });

export type InboxTab = {
  label: string;
  View: ComponentType<{ onClose(): void }>;
  /** What the dot on the inbox says of it; nothing while there is nothing new. */
  useNews(): string | undefined;
};

/** Lets a bot use the person's screen for a while. */
export type ScreenLoans = {
  /** When the loan to this bot ends, while there is one. */
  useLentUntil(botId: string): number | undefined;
  lend(botId: string, on: boolean): Promise<unknown>;
};

export type SettingsPage = {
  label: string | ((place: Place) => string);
  icon: ComponentType<{ className?: string }>;
  /** The heading it stands under; "server" is the open server's name. */
  group: 'You' | 'Bots' | 'server';
  wide?: boolean;
  applies?(place: Place): boolean;
  /** Stands behind its name while something there waits for the person. */
  Mark?: ComponentType;
  /** Shows one thing of the page, such as a member, in place of its sections. */
  Detail?: Replacement<{ id: string }>;
};

export type SettingsSection = {
  page: SettingsPageId;
  View: ComponentType;
  applies?(place: Place): boolean;
  /** What the search finds; each row carries its `anchor` as `data-setting`. */
  rows?: SettingsRow[];
};

export type SettingsRow = {
  anchor: string;
  label: string;
  keywords?: string;
  /** Whether the page has it here and now; without it, the search would lead nowhere. */
  applies?(): boolean;
};

export type SettingsPageId = NameIn<'settingsPages'>;

export type ProjectPart = ComponentType<{ groupId: string }>;

/** A tab of a project's panel. Its view keeps what was begun in it while another one shows. */
export type ProjectTab = {
  label: string;
  icon: LucideIcon;
  View: ProjectPart;
  /** Whether the project has anything for it; the open one shows in any case. */
  isFilled?(project: ProjectView): boolean;
  /** What the dot on the tab says; nothing while there is nothing new. */
  news?(project: ProjectView): string | undefined;
};

declare const entry: unique symbol;
type Places<Name extends string, Entry> = readonly Name[] & { [entry]?: Entry };

const places = <Name extends string>(...names: Name[]) => ({
  of: <Entry>(): Places<Name, Entry> => names,
});

export const regions = {
  /** Around the whole frame, outermost first. */
  contexts: places('people', 'botSetup', 'apps', 'references', 'cardText', 'emoji', 'github').of<
    ComponentType<{ children: ReactNode }>
  >(),
  /** There for as long as somebody is signed in, whatever stands in the workspace's place. */
  session: places('calls').of<ComponentType>(),
  /** Behind the workspace, and mostly without a look. */
  background: places(
    'activity',
    'badge',
    'keys',
    'threads',
    'sounds',
    'switcher',
    'bots',
    'projects',
    'inbox',
    'settings',
    'drafts',
  ).of<ComponentType>(),

  /** The open server's name with its menu, at the top of the column on the left. */
  navigationHeader: places('server').of<ComponentType>(),
  /** What fills that column below it. */
  navigation: places('conversations', 'channels').of<Replacement>(),
  aboveChannels: places('cards').of<ComponentType>(),
  belowConversations: places('bots').of<ComponentType>(),
  aboveUserBar: places('call').of<ComponentType>(),
  /** Between the person and the settings button. */
  userBar: places('call').of<ComponentType>(),
  /** The line under the person's name. */
  userStatus: places('call').of<Replacement>(),

  banners: places(
    'connection',
    'call',
    'guest',
    'email',
    'ownership',
    'repository',
  ).of<ComponentType>(),
  /** Around the open screen alone. */
  mainPane: places('room').of<ComponentType<{ children: ReactNode }>>(),
  screens: places(
    'stream',
    'call',
    'project',
    'channel',
    'cards',
    'firstRun',
    'friends',
    'emptyServer',
  ).of<Replacement>(),
  sidePanels: places('thread', 'search').of<SidePanel>(),
  /** Who is here, beside the main pane while no side panel is open. */
  memberList: places('people').of<SidePanel>(),
  channelHeader: places(
    'project',
    'call',
    'pins',
    'threads',
    'schedule',
    'inbox',
    'options',
    'members',
    'search',
  ).of<ChannelButton>(),
  inboxTabs: places('attention').of<InboxTab>(),
  /** What an author's face or name opens. */
  profileCards: places('bot', 'person').of<Replacement<{ member: MemberLook; id: string }>>(),

  /** Sections of a bot's card, below what the bot is for. */
  botCard: places('model', 'connectors', 'permissions', 'wallet').of<
    ComponentType<{ bot: RoomBot }>
  >(),
  screenLoans: places('lend').of<ScreenLoans>(),

  channelMenu: places('notifications', 'project', 'archive', 'manage').of<
    MenuPart<{ channel: ChannelRecord }>
  >(),
  channelOptions: places('project', 'person', 'schedule', 'manage').of<
    MenuPart<{ channel: OpenChannel }>
  >(),
  conversationMenu: places('notifications', 'project', 'archive', 'group', 'person').of<
    MenuPart<{ dm: DmRecord }>
  >(),

  /** Between the name of a project and the buttons that every place has. */
  projectHeader: places('repository', 'schedule').of<ProjectPart>(),
  /** Behind its name. */
  projectMenu: places('settings', 'schedule', 'work', 'archive', 'manage').of<ProjectPart>(),
  projectTabs: places('overview', 'tickets', 'prs', 'context').of<ProjectTab>(),
  /** Across the top of the panel, whatever tab is open. */
  projectBands: places('enable').of<ProjectPart>(),
  /** Above the threads of a project. */
  projectThreads: places('made').of<ProjectPart>(),
  /** The sections of the tab "Context". It stays away while it has none. */
  projectContext: places('repositories', 'instructions', 'memory', 'files').of<ProjectPart>(),
  /** Above the composer of a project's own chat, and small, in one line below that. */
  projectComposer: places('suggestions', 'questions').of<ProjectPart>(),
  projectPills: places('work', 'questions').of<ProjectPart>(),
  /** At the top of a chat in the panel, about the bot that works there. */
  projectWorker: places('plan', 'questions').of<
    ComponentType<{ groupId: string; botId: string }>
  >(),
  /** The answer to a question, where the question itself already stands. */
  projectAnswer: places('answer').of<ComponentType<{ groupId: string; recordId: string }>>(),
  /** What is known of a pull request beyond what bots report. */
  pullRequest: places('evidence').of<ComponentType<{ groupId: string; recordId: string }>>(),

  switcherRows: places(
    'bot',
    'project',
    'message',
    'invite',
    'channel',
    'bots',
    'server-settings',
    'members',
    'settings',
    'status',
    'profile',
    'server',
    'find-server',
  ).of<(place: Place) => SwitcherRow | undefined>(),

  settingsPages: places(
    'profile',
    'notifications',
    'voice',
    'shortcuts',
    'appearance',
    'desktop',
    'plan',
    'bots',
    'projects',
    'apps',
    'models',
    'server',
    'server-people',
    'server-roles',
    'server-bots',
    'server-wallet',
    'server-apps',
    'server-emoji',
    'server-connections',
    'server-reports',
    'server-audit',
  ).of<SettingsPage>(),
  /** Each page's sections, from its top to its end. */
  settingsSections: places(
    'profile',
    'account',
    'dm-public',
    'blocked',
    'notifications',
    'notify-changes',
    'voice',
    'voice-shortcuts',
    'shortcuts',
    'project-shortcuts',
    'appearance',
    'desktop',
    'discord',
    'plan',
    'bots',
    'project-defaults',
    'apps',
    'model-key',
    'models',
    'server-overview',
    'server-visibility',
    'server-business',
    'server-listing',
    'server-domains',
    'server-rules',
    'server-invite',
    'server-joins',
    'server-invites',
    'server-seats',
    'server-members',
    'server-roles',
    'server-bots',
    'server-wallet',
    'server-apps',
    'server-emoji',
    'server-github',
    'server-connectors',
    'server-reports',
    'server-audit',
  ).of<SettingsSection>(),

  /** What the settings tell of one member or bot of the open server. */
  memberDetails: places('access', 'seat', 'wallet').of<ComponentType<{ id: string }>>(),

  /** A channel of a kind that nobody brings stands in no list. */
  channelKinds: places<ChannelType | 'project'>(
    'text',
    'forum',
    'voice',
    'project',
  ).of<ChannelKind>(),
  references: places<ReferenceKind>(
    'person',
    'bot',
    'channel',
    'project',
    'card',
    'chat',
    'thread',
    'tag',
    'file',
    'code',
    'app',
  ).of<ReferenceSource>(),
  /** What the "app:" links of bots lead to. Each gets what follows its own name and a colon. */
  appTargets: places('platform-preview', 'members', 'bots', 'invite', 'server-settings').of<
    (rest: string) => void
  >(),
};

/** What others call if a feature brings it, and leave out of their views if none does. */
export type Offers = {
  /** Calls the people of a conversation, which may have been made just now. */
  startCall(conversation: {
    dmId: string;
    name: string;
    /** The other side, where there is only one. */
    personId?: string | undefined;
  }): void;
  /** Opens the making of a bot; with `editing`, the changing of the bot of that name. */
  setUpBot(channelId: string, editing?: string): Promise<void>;
  messageBot(botId: string): Promise<void>;
  /** Makes a link that hands a copy of the bot to others. */
  shareBot(bot: RoomBot): Promise<void>;
  /** Shows what a bot runs, its files and its app. */
  openBotComputer(botId: string): void;
  /** Makes a link that lets people into the open server. */
  invitePeople(): void;
  createChannel(category?: string): void;
  createCategory(): void;
  /** Opens the list of every place and action. */
  openSwitcher(): void;
  /** Makes a server, or joins one. */
  addServer(): void;
  /** Shows the public ones. */
  findServer(): void;
  /** Starts a conversation with whoever is picked. */
  newChat(): void;
  /** Brings people into a group. */
  addToGroup(dmId: string): void;
  /** Starts a project, from a chat where one is named. */
  startProject(from?: ChatSource): void;
  /** Opens what its people have set for a project. */
  openProjectSettings(groupId: string): void;
  /** All that the person has begun in a project beside its own chat, as one text. */
  wordsBegunIn(groupId: string): string;
  /** Tells the moderators of somebody in the open server. */
  reportPerson(person: { id: string; name: string }): void;
  /** Of a conversation, those who run the service are told: it has no moderators. */
  reportMessage(message: { id: string; authorId: string; name: string; room: string }): void;
};

type Regions = typeof regions;
export type RegionName = keyof Regions;
export type NameIn<Region extends RegionName> = Regions[Region][number];
export type EntryOf<Region extends RegionName> =
  Regions[Region] extends Places<string, infer Entry> ? Entry : never;

/** What one folder adds to the client. */
export type Feature = {
  [Region in RegionName]?: Partial<Record<NameIn<Region>, EntryOf<Region>>>;
} & { offers?: Partial<Offers> };
