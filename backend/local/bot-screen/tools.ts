/** What bots can do on a person's screen. The window that shows it does the work. */
import { z } from 'zod';
import { loans } from '#backend/local/bot-screen/loans.ts';
import { screenCallsOf } from '#backend/local/bot-screen/waiting-calls.ts';
import { authorName } from '#backend/local/people/people.ts';
import { type BotTool, botTool, type ToolCall } from '#backend/local/replies/tool.ts';
import { Refusal } from '#backend/local/shared/refusal.ts';
import { MAX_SCREEN_ANSWER, type ScreenCallKind } from '#backend/records/screen-call.ts';
import { agentTools } from '#weftkit/core/page/agent/tools.ts';

/** The whole channel carries it along. */
const MAX_INPUT = 20_000;

/**
 * Shared by all four tools. screenOf turns the name into a person, and the name also stays in the
 * input that the window gets.
 */
const person = z
  .string()
  .max(100)
  .optional()
  .describe(
    'Whose screen, by name: somebody who lent you theirs. Without it, the screen of whoever asked you.',
  );

const said = z.string().max(1_000).optional();

const SUGGEST =
  'Puts values on the page for the person to keep or revert, in one call: use it where they are to decide, and act where they asked for the change itself. A change names a component by ref or label, and takes a value as setValue does; key is value unless the component has another state, like checked. note tells the person in a few words what it is for. Returns what went on and how many changes no component took. Example: { "note": "a calmer look", "changes": [{ "ref": "Theme", "value": "Dark" }] }.';

/**
 * Snapshot and query both go out as a read, so only their input tells them apart. The limits on
 * lists and texts hold for each field; the size of the whole input is checked when the tool runs.
 */
export const screenTools = {
  snapshot: screenTool('read', describe('snapshot'), z.object({ person })),

  act: screenTool(
    'act',
    describe('act'),
    z.object({
      steps: z
        .array(
          z.object({
            ref: z.string(),
            action: z.string(),
            args: z.array(z.unknown()).optional(),
          }),
        )
        .max(100),
      person,
    }),
  ),

  query: screenTool(
    'read',
    describe('query'),
    z.object({ text: said, within: said, kind: said, person }),
  ),

  suggest: screenTool(
    'suggest',
    SUGGEST,
    z.object({
      changes: z
        .array(z.object({ ref: z.string(), key: z.string().optional(), value: z.unknown() }))
        .min(1)
        .max(100),
      note: z.string().max(200).optional(),
      person,
    }),
  ),
} satisfies Record<string, BotTool>;

/**
 * Takes the wording from the page's own tools, so that both describe the same thing. A name that
 * isn't found there gives an empty description.
 */
function describe(name: (typeof agentTools)[number]['name']) {
  return agentTools.find((tool) => tool.name === name)?.description ?? '';
}

function screenTool(
  call: ScreenCallKind,
  text: string,
  input: z.ZodType<{ person?: string | undefined }>,
) {
  return botTool({
    text,
    input,
    // The call shows by itself.
    isQuiet: true,
    heard: MAX_SCREEN_ANSWER + 1_000,
    // Both the size and the right to the screen are settled before ask is entered, since screenOf
    // runs as its argument. A refused call therefore leaves no part in the reply and never reaches
    // a window. Exactly 20,000 characters of JSON still pass.
    run(given, at) {
      const written = JSON.stringify(given);
      if (written.length > MAX_INPUT) {
        throw new Refusal(413, 'TOO_LONG', "That's too much for one call. Do it in several.");
      }
      return screenCallsOf(at.backend).ask(at, call, written, screenOf(at, given.person));
    },
  });
}

const plain = (name: string) => name.trim().replace(/^@/, '').toLowerCase();

/** Whose screen is meant, if the bot may use it. */
function screenOf({ backend, bot, asker }: ToolCall, name = '') {
  const { tables } = backend;
  // Either the author name or the account name will do. A missing account counts as an empty name,
  // which can't match, because a blank request is settled before this is called.
  const isCalled = (id: string) =>
    [authorName(tables, id), tables.accounts.get(id)?.name ?? ''].some(
      (known) => plain(known) === plain(name),
    );
  // No name, or the asker's own, means the asker's screen, which needs no loan. This comes before
  // the loans, so an asker who shares a lender's name gets their own screen.
  if (!plain(name) || isCalled(asker._id)) return { personId: asker._id, lent: false };
  // Only loans that still run are looked at, and only those to this very bot: a screen lent to
  // another bot is refused like one that was never lent.
  const loan = loans(
    backend,
    ({ bot_id, person_id }) => bot_id === bot.id && isCalled(person_id),
  )[0];
  if (loan) return { personId: loan.person_id, lent: true };
  throw new Refusal(
    403,
    'NOT_LENT',
    `${name.trim()} hasn't lent you their screen. They can, on your card: "Lend my screen".`,
  );
}
