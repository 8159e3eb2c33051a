/** What bots do, in words: what is done, and what is going on. */
type Words = readonly [finished: string, working: string];

/** By the name of the tool. Its argument follows the words. */
export const VERBS: Readonly<Record<string, Words>> = {
  exec: ['Ran', 'Running'],
  write: ['Wrote', 'Writing'],
  edit: ['Edited', 'Editing'],
  read: ['Read', 'Reading'],
  ls: ['Listed', 'Listing'],
  bot_places: ['Looked at your channels', 'Looking at your channels'],
  bot_mine: ['Looked at your bots', 'Looking at your bots'],
  bot_save: ['Saved the bot', 'Saving the bot'],
  routine_set: ['Set a routine', 'Setting a routine'],
  routine_list: ['Looked at its routines', 'Looking at its routines'],
  routine_remove: ['Removed a routine', 'Removing a routine'],
  find: ['Searched for', 'Searching for'],
  grep: ['Searched for', 'Searching for'],
  delete: ['Deleted', 'Deleting'],
  preview: ['Started', 'Starting'],
  share: ['Shared', 'Sharing'],
  memory_save: ['Saved to memory', 'Saving to memory'],
  memory_search: ['Checked its memory', 'Checking its memory'],
  memory_forget: ['Forgot a note', 'Forgetting a note'],
  team_start: ['Started a teammate', 'Starting a teammate'],
  team_send: ['Messaged a teammate', 'Messaging a teammate'],
  team_read: ["Read a teammate's thread", "Reading a teammate's thread"],
  team_list: ['Looked at its team', 'Looking at its team'],
  team_stop: ['Ended a teammate', 'Ending a teammate'],
  team_model: ["Changed a teammate's model", "Changing a teammate's model"],
  team_post: ['Posted in the channel', 'Posting in the channel'],
  team_files: ["Used the team's files", "Using the team's files"],
  team_fetch: ["Downloaded a teammate's file", "Downloading a teammate's file"],
  workspace_list: ['Listed the shared files', 'Listing the shared files'],
  workspace_read: ['Read a shared file', 'Reading a shared file'],
  workspace_apply: ['Changed the shared files', 'Changing the shared files'],
  workspace_exec: ['Ran a command in the shared files', 'Running a command in the shared files'],
  workspace_preview: ['Started a preview', 'Starting a preview'],
  workspace_export: ['Copied a shared file over', 'Copying a shared file over'],
  workspace_import: ['Added a file to the shared files', 'Adding a file to the shared files'],
  project_initialize: ['Set up the project', 'Setting up the project'],
  project_read: ['Read the project', 'Reading the project'],
  project_files: ['Looked at the library', 'Looking at the library'],
  project_file: ['Read a library file', 'Reading a library file'],
  project_completion: ['Updated a goal', 'Updating a goal'],
  project_record: ['Updated the project record', 'Updating the project record'],
  project_review: ["Reviewed a teammate's work", "Reviewing a teammate's work"],
  group_create: ['Made a group chat', 'Making a group chat'],
  group_list: ['Looked at its group chats', 'Looking at its group chats'],
  group_bots: ['Looked at the bots here', 'Looking at the bots here'],
  group_invite: ['Added a bot to a group', 'Adding a bot to a group'],
  group_read: ['Read a group chat', 'Reading a group chat'],
  group_post: ['Posted in a group', 'Posting in a group'],
  group_send: ['Gave a bot some work', 'Giving a bot some work'],
  group_update: ['Updated a group', 'Updating a group'],
  group_context: ['Saved group instructions', 'Saving group instructions'],
  group_memory: ['Read the project memory', 'Reading the project memory'],
  group_remember: ['Saved to project memory', 'Saving to project memory'],
  group_forget: ['Deleted a memory file', 'Deleting a memory file'],
  group_pause: ['Paused or resumed a group', 'Pausing or resuming a group'],
  github_clone: ['Copied the GitHub repo', 'Copying the GitHub repo'],
  github_branch: ['Put its changes on a branch', 'Putting its changes on a branch'],
  github_pr: ['Opened a pull request', 'Opening a pull request'],
  bot_models: ['Looked at the models', 'Looking at the models'],
};

/** What a bot does in the app for the person; "{}" is the channel that it names. */
export const DOING: Readonly<Record<string, Words>> = {
  'channels.create': ['Made #{}', 'Making #{}'],
  'channels.rename': ['Renamed a channel', 'Renaming a channel'],
  'channels.remove': ['Deleted a channel', 'Deleting a channel'],
  'channels.setTopic': ['Set a channel topic', 'Setting a channel topic'],
  'dms.open': ['Opened a DM', 'Opening a DM'],
  'messages.send': ['Sent a message', 'Sending a message'],
  'messages.react': ['Reacted to a message', 'Reacting to a message'],
  'messages.edit': ['Edited a message', 'Editing a message'],
  'pins.pin': ['Pinned a message', 'Pinning a message'],
  'pins.unpin': ['Unpinned a message', 'Unpinning a message'],
  'threads.create': ['Started a thread', 'Starting a thread'],
  'invites.create': ['Made an invite link', 'Making an invite link'],
};

/** By the call that a bot makes on the person's screen. */
export const SCREEN_VERBS: Readonly<Record<string, Words>> = {
  read: ['Looked at your screen', 'Looking at your screen'],
  act: ['Used your screen', 'Using your screen'],
  suggest: ['Suggested changes', 'Suggesting changes'],
};

/** What a table says of a name; bots make up names of their own. */
export function wordsFor(
  table: Readonly<Record<string, Words>>,
  name: string,
  isWorking: boolean,
  otherwise: Words,
): string {
  // The check for an own property comes first because a plain object also answers to names that it
  // inherits: looking up 'toString' directly would give a function, not a pair of words. For an
  // unknown name the check gives false and the caller's pair is used, so 'toString' with “Used
  // toString” and “Using toString” reads “Used toString” once finished. A listed name never gets
  // that far, since an array is truthy. Both sources must hold the finished form first and the
  // working form second; a pair the other way round would make a finished step read as one that
  // goes on.
  const [finished, working] = (Object.hasOwn(table, name) && table[name]) || otherwise;
  // The flag alone picks the form, so callers decide what counts as working: toStep passes true
  // for running and stopped, toScreenStep for waiting and answered. For 'channels.create' in
  // DOING, true gives “Making #{}” and false gives “Made #{}”. The braces are returned as they
  // stand, and appStep puts the channel in afterwards. In the same way “your” is left in the words
  // for the screen, and toScreenStep replaces it when it is given an owner. A new placeholder in a
  // table therefore needs a caller that fills it in.
  return isWorking ? working : finished;
}
