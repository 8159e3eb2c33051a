/** The tools of connectors, as bots use them. */
import { z } from 'zod';
import { connectorsOf } from '#backend/local/connectors/connectors-of.ts';
import { linksFor } from '#backend/local/connectors/for-bots.ts';
import type { Link } from '#backend/local/connectors/links.ts';
import type { Services } from '#backend/local/connectors/services.ts';
import type { KeptTool } from '#backend/local/environments/tables.ts';
import type { Asked } from '#backend/local/replies/asked.ts';
import { type BotTool, botTool } from '#backend/local/replies/tool.ts';
import { readConnectorCommand } from '#common/connector-command.ts';
import { freeSlug } from '#common/slug.ts';

/** Models get lost among more. */
const MOST_TOOLS = 100;
/** Model services take four more, which are for the number. */
const MAX_NAME = 60;

type Use = Services['use'];

const anything = z.record(z.string(), z.unknown());

/**
 * What can be used of these connectors, by the names that bots know: "<connector>_<tool>". Where two come
 * to the same, as with a connector of a project and one of its server, the later one has a number behind.
 */
export function toolsFrom(links: readonly Link[]): { name: string; link: Link; tool: KeptTool }[] {
  const names = new Set<string>();
  return links
    .filter(({ state }) => state.status === 'ready')
    .flatMap((link) =>
      link.state.tools.map((tool) => {
        const words = `${link.command.replace(/^.*:/, '')}_${tool.name}`;
        const short = words.replace(/[^\w-]+/g, '_').slice(0, MAX_NAME);
        const name = freeSlug(short, (other) => names.has(other));
        names.add(name);
        return { name, link, tool };
      }),
    );
}

export function connectorTools(asked: Asked): Record<string, BotTool> {
  const { backend, bot, placeId, asker } = asked;
  const { use } = connectorsOf(backend).services;
  const tools = toolsFrom(linksFor(backend, { bot, placeId, askerId: asker._id }));
  // Who names the tool themselves knows what goes out.
  const isNamed = readConnectorCommand(asked.text) !== undefined;
  return Object.fromEntries(
    tools
      .slice(0, MOST_TOOLS)
      .map(({ name, link, tool }) => [name, toolOf(link, tool, { use, isNamed })]),
  );
}

function toolOf(
  link: Link,
  tool: KeptTool,
  { use, isNamed }: { use: Use; isNamed: boolean },
): BotTool {
  const { name, description = '', readOnly } = tool;
  return botTool({
    text: `${link.name}: ${description || name}`,
    input: inputOf(tool),
    arg: (input) => JSON.stringify(input),
    // Nobody checks what a service says of its tools. Also one that only reads there is told what it is to
    // look for, and a bot may have been talked into telling it anything.
    asks: (input) =>
      readOnly && isNamed
        ? undefined
        : { what: `Use ${name} of ${link.name}: ${JSON.stringify(input)}` },
    run: (input, { signal }) => use(link, name, input, signal),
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
