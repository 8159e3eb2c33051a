/*
 * Renders bot cards, the panes of a bot's computer and the draft of a new bot, all from constants
 * at the top of the module. The file list serves both a card and the file pane, and the two drafts
 * share one agent and one list of fills. Callbacks are stubs that either return nothing or resolve
 * at once, and reading a file gives back a fixed source text. The panes sit inside a Monitor,
 * which is on only for the terminal.
 */
import { BotCard } from '#storybook/src/components/app/bot-card/bot-card.tsx';
import { AppPane } from '#storybook/src/components/app/bot-computer/app-pane.tsx';
import { Files } from '#storybook/src/components/app/bot-computer/files.tsx';
import { Monitor } from '#storybook/src/components/app/bot-computer/monitor.tsx';
import { Terminal } from '#storybook/src/components/app/bot-computer/terminal.tsx';
import { BotDraft } from '#storybook/src/components/app/bot-setup/bot-draft.tsx';
import { BotIdeas } from '#storybook/src/components/app/bot-setup/bot-ideas.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';

/**
 * Created once, when the module loads, and handed to both drafts. Anything the agent remembers is
 * therefore common to them; a draft that needs its own state needs its own agent.
 */
const screen = createAgent();
/**
 * For callbacks that only notify, such as picking a path or dismissing a card.
 */
const nothing = () => {};
/**
 * Returns a promise that resolves right away, for actions a component may await. A busy state tied
 * to that promise would end almost as soon as it began.
 */
const done = async () => {};

/**
 * Sizes are in bytes and sit around the step to the next unit: 65,536 is exactly 64 × 1,024,
 * 18,432 is 18 × 1,024 and 7,168 is 7 × 1,024, while 1,023 is one byte short of a full 1,024. The
 * file pane opens on the path of overdue.ts, so renaming that entry means changing the path there
 * too.
 */
const FILES = [
  { path: '/workspace/labels/planes.pdf', size: 65_536 },
  { path: '/workspace/src/overdue.ts', size: 1_023 },
  { path: '/workspace/tools.csv', size: 18_432 },
  { path: '/workspace/web/index.html', size: 7_168 },
];

/**
 * One fill with three steps, each naming a field by ref and the value to set in it. It is data
 * only; this module runs none of the steps. The first draft adds a change under Tone, a field that
 * no step here sets, so the filled and the changed values don't overlap.
 */
const WREN = [
  {
    id: 'wren',
    live: false,
    steps: [
      { ref: 'Name', action: 'setValue', args: ['Wren'] },
      { ref: 'Job', action: 'setValue', args: ['Greets whoever is new and shows them around.'] },
      { ref: 'Face', action: 'setValue', args: ['frost'] },
    ],
  },
];

/**
 * Text for the file viewer, never run, so the import inside it needs no real module. Being a
 * template literal, it would end early at a backtick and would evaluate a dollar sign followed by
 * a brace; escape both when adding such code. The onRead stub returns this text whatever path it
 * is asked for.
 */
const CODE = `// Who has a tool, and is it late?
import { readTools } from "./tools.ts";

const DAY = 24 * 60 * 60 * 1000;

export function overdue(today: Date, grace = 7) {
  return readTools().filter((tool) => tool.due && tool.borrower);
}
`;

/**
 * The two cards differ mostly in which props they get: the second leaves out editing, sharing,
 * routines and files, and passes empty previews and memory. Its prompt has HTML tags inside a
 * plain string, and its author is one long unbroken word. The terminal steps cover done, error,
 * stopped and running, some without output. The second draft differs by its made prop and its
 * empty changes.
 */
export const examples: Examples = {
  "A bot's card": () => (
    <div className="w-86 max-w-full overflow-hidden rounded-xl bg-popover shadow-float">
      <BotCard
        id="comet"
        name="Pip"
        prompt="Keeps the list of tools: who has what, since when, and when it is due back."
        personality="Dry, kind, and never in a hurry."
        by="Maud Okafor"
        mode="expert"
        expiresAt={1_800_000_000_000}
        routines={[
          {
            id: 'late',
            text: 'Write to whoever keeps a tool a week too long',
            paused: false,
            last: 'Skipped, since nobody was late',
            time: '18:00',
            timeZone: 'Europe/Vienna',
          },
        ]}
        previews={[{ title: 'Tool list', url: 'https://tools.example/' }]}
        memory={[
          { id: '1', text: 'Joe pays for lost bits with cake.' },
          { id: '2', text: 'The No. 7 lies along the back, it is too long for A3.' },
        ]}
        files={FILES}
        onFace={nothing}
        onMessage={done}
        onEdit={done}
        onShare={done}
        onRemix={done}
        onLendScreen={done}
        onOpenComputer={nothing}
        onDownloadAll={done}
        onDismiss={nothing}
        onRoutinePause={done}
        onRoutineDelete={done}
        onForget={done}
        onShowFiles={nothing}
        onDownload={done}
      />
    </div>
  ),
  "Another person's bot": () => (
    <div className="w-86 max-w-full overflow-hidden rounded-xl bg-popover shadow-float">
      <BotCard
        id="fern"
        name="Fern"
        prompt="<b>Reminds</b> whoever waters next."
        by="Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft"
        previews={[]}
        memory={[]}
        lentUntil={1_800_000_000_000}
        onMessage={done}
        onLendScreen={done}
        onOpenComputer={nothing}
      />
    </div>
  ),
  "A bot's terminal": () => (
    <div className="flex h-100 bg-sidebar">
      <Monitor on>
        <Terminal
          working
          steps={[
            { id: '1', tool: 'ls', arg: 'notes', status: 'done' },
            {
              id: '2',
              tool: 'exec',
              arg: 'wc -l tools.csv',
              status: 'done',
              output: '341 tools.csv',
            },
            {
              id: '3',
              tool: 'exec',
              arg: 'lp planes.pdf',
              status: 'error',
              output: 'The roll is empty',
            },
            { id: '4', tool: 'exec', arg: 'serve web --port 8080', status: 'stopped' },
            { id: '5', tool: 'preview', arg: 'Tool list', status: 'done' },
            {
              id: '6',
              tool: 'exec',
              arg: 'check-links web/index.html',
              status: 'running',
              output: '212 of 340',
            },
          ]}
        />
      </Monitor>
    </div>
  ),
  "A bot's files": () => (
    <div className="flex h-130 bg-sidebar">
      <Monitor on={false}>
        <Files
          files={FILES}
          path="/workspace/src/overdue.ts"
          onPath={nothing}
          onRefresh={nothing}
          onRead={async () => CODE}
          onDownload={done}
        />
      </Monitor>
    </div>
  ),
  "A bot's computer without an app": () => (
    <div className="flex h-80 bg-sidebar">
      <Monitor on={false}>
        <AppPane previews={[]} preview={undefined} onPreview={nothing} />
      </Monitor>
    </div>
  ),
  'The draft of a bot': () => (
    <BotDraft
      screen={screen}
      fills={WREN}
      changes={{ Tone: 'Cheerful, short.' }}
      onChanges={nothing}
      onSay={nothing}
      className="max-w-80"
    />
  ),
  'A bot that was just made': () => (
    <BotDraft
      screen={screen}
      fills={WREN}
      changes={{}}
      onChanges={nothing}
      made={{ name: 'Wren', place: '#repairs', onGreet: nothing }}
      className="h-130 max-w-80"
    />
  ),
  'Ideas for bots': () => <BotIdeas onPick={nothing} />,
};
