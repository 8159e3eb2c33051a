/** The tools of connectors, as bots use them. */
import { z } from 'zod';
import type { Asked } from '#backend/local/bots/asked.ts';
import { type BotTool, botTool } from '#backend/local/bots/tool.ts';
import { connectorsOf } from '#backend/local/connectors/connectors-of.ts';
import { linksFor } from '#backend/local/connectors/for-bots.ts';
import type { Link } from '#backend/local/connectors/links.ts';
import type { Services } from '#backend/local/connectors/services.ts';
import type { KeptTool } from '#backend/local/environments/tables.ts';

/** Models get lost among more. */
const MOST_TOOLS = 100;
const MAX_NAME = 64;

type Use = Services['use'];

const anything = z.record(z.string(), z.unknown());

/** As "<connector>_<tool>". */
export const toolName = ({ command }: Link, tool: string): string =>
  `${command.replace(/^.*:/, '')}_${tool}`.replace(/[^\w-]+/g, '_').slice(0, MAX_NAME);

export function connectorTools(asked: Asked): Record<string, BotTool> {
  const { backend, bot, placeId, asker } = asked;
  const { use } = connectorsOf(backend).services;
  const tools = linksFor(backend, { bot, placeId, askerId: asker._id })
    .filter(({ state }) => state.status === 'ready')
    .flatMap((link) =>
      link.state.tools.map((tool) => [toolName(link, tool.name), toolOf(link, tool, use)] as const),
    );
  return Object.fromEntries(tools.slice(0, MOST_TOOLS));
}

function toolOf(link: Link, tool: KeptTool, use: Use): BotTool {
  const { name, description = '', readOnly } = tool;
  return botTool({
    text: `${link.name}: ${description || name}`,
    input: inputOf(tool),
    arg: (input) => JSON.stringify(input),
    // Nobody checks what a service says of its tools: what may change something there is asked for.
    asks: (input) =>
      readOnly ? undefined : { what: `Use ${name} of ${link.name}: ${JSON.stringify(input)}` },
    run: (input) => use(link, name, input),
  });
}

const inputs = new WeakMap<object, z.ZodType<Record<string, unknown>>>();

/** One that can't be read takes anything: a model service would refuse the whole request for it. */
function inputOf({ input }: KeptTool): z.ZodType<Record<string, unknown>> {
  const known = inputs.get(input);
  if (known) return known;
  let read: z.ZodType<Record<string, unknown>> = anything;
  try {
    const schema = z.fromJSONSchema(withoutPatterns(input));
    const isObject = z.toJSONSchema(schema, { io: 'input' }).type === 'object';
    if (isObject) read = schema as typeof read;
  } catch {
    // As said above.
  }
  inputs.set(input, read);
  return read;
}

/** Some patterns take forever to match. */
const withoutPatterns = (schema: object) =>
  JSON.parse(
    JSON.stringify(schema, (key, value) =>
      key === 'patternProperties' || (key === 'pattern' && typeof value === 'string')
        ? undefined
        : value,
    ),
  );
