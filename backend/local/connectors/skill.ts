/** "/global:tool-list find_tool drill" has a bot use just that tool, with or without a model. */
import { toolsFrom } from '#backend/local/connectors/bot-tools.ts';
import { connectorsOf } from '#backend/local/connectors/connectors-of.ts';
import { linksFor } from '#backend/local/connectors/for-bots.ts';
import type { Link } from '#backend/local/connectors/links.ts';
import type { KeptTool } from '#backend/local/environments/tables.ts';
import type { Skill } from '#backend/local/replies/skill.ts';
import { readConnectorCommand } from '#common/connector-command.ts';

/**
 * Answers nothing for text that readConnectorCommand can't read. Otherwise the work is put off
 * into the returned function, which looks the connector up, picks the tool and has the desk use
 * it. Each step that fails says so at the desk and ends there.
 */
export const useConnector: Skill = ({ backend, bot, placeId, asker, text }) => {
  const wish = readConnectorCommand(text);
  if (!wish) return;
  return async (desk) => {
    const read = () => linksFor(backend, { bot, placeId, askerId: asker._id });
    const find = (all: readonly Link[]) => all.find(({ command }) => command === wish.command);
    const before = find(read());
    // What once didn't answer may be there again.
    if (before && before.state.status !== 'ready') {
      await connectorsOf(backend).services.check(before);
    }
    // Read anew, since the check stores a new status and tool list, and the connector may have
    // gone while it was awaited.
    const links = read();
    const link = find(links);
    if (!link) return desk.say(`I have no connector \`${wish.command}\`.`);
    const { status, tools } = link.state;
    if (status !== 'ready') return desk.say(`${link.name} ${whyNot(link)}`);
    // Links are compared as objects, so the tools have to come from the same read as `link`. The
    // name typed is the service's own for the tool; the desk is given the one from toolsFrom.
    const wanted = toolsFrom(links).find((one) => one.link === link && one.tool.name === wish.tool);
    if (!wanted) {
      const known = tools.map(
        ({ name, description = '' }) => `- \`${name}\` ${firstLine(description)}`,
      );
      return desk.say(`After \`${wish.command}\`, say what it is to do:\n${known.join('\n')}`);
    }
    const { text: said, failed } = await desk.use(wanted.name, inputFrom(wanted.tool, wish.rest));
    await desk.say(failed ? `That didn’t work. ${plain(said)}` : plain(said));
  };
};

function whyNot({ state }: Link): string {
  if (state.status === 'needs_sign_in') return 'needs a sign-in first.';
  return state.status === 'failed'
    ? `can’t be reached: ${state.error ?? 'no answer'}.`
    : 'wasn’t checked yet. That is done where it was added.';
}

/** JSON as it is; other words are for the first thing that the tool wants to know. */
function inputFrom({ input }: KeptTool, rest: string): Record<string, unknown> {
  if (!rest) return {};
  try {
    const read = JSON.parse(rest);
    // Only an object passes as the whole input. A list, null, or a bare word or number goes on
    // below as words.
    if (typeof read === 'object' && read && !Array.isArray(read)) return read;
  } catch {
    // Just words.
  }
  const { required = [], properties = {} } = input as {
    required?: string[];
    properties?: Record<string, { type?: unknown }>;
  };
  // Required names come before the other properties, and `text` stands in if the schema names
  // none. With `query` required, "drill" becomes { query: 'drill' }; with an integer `count`, "42"
  // becomes { count: 42 }.
  const [first = 'text'] = [...required, ...Object.keys(properties)];
  const isNumber = ['number', 'integer'].includes(String(properties[first]?.type));
  return { [first]: isNumber ? Number(rest) : rest };
}

const firstLine = (text: string) => text.split('\n')[0] ?? '';

/** What comes from elsewhere calls nobody, links nowhere and looks like nothing else. */
const plain = (text: string): string =>
  /[\n<>[\]*_`@#|~\\]/.test(text) ? `\`\`\`text\n${text.replaceAll('```', "'''")}\n\`\`\`` : text;
