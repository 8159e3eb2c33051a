/** What the keeper of a list does for each request. No model is behind it, but the list is real. */
import type { Request } from '#backend/local/bots/requests.ts';
import type { ToolList } from '#backend/local/bots/tool-list.ts';
import type { Desk } from '#backend/local/replies/desk.ts';

/**
 * Joined by blank lines into one message, so that each paragraph stands apart when it is shown.
 * The 'care' request sends it as it is and never looks at the list.
 */
const CARE = [
  '**Edges.** Wipe a chisel or plane iron dry before it goes back, and put a drop of camellia oil on it. Rust starts overnight, and it starts where a thumb has been. If it no longer shaves a hair off your arm, it goes into the tray on the left, not back on the wall.',
  '**Saws.** Hang them by the handle. A saw that stands on its teeth is dull by Friday. When the cut wanders, the set is gone: mark the handle with chalk, and whoever does the sharpening sees it.',
  '**Clamps.** Glue comes off while it is soft. Afterwards it takes a chisel, and then the chisel takes an hour. Leave the screws a finger wide open, so that they don’t seize over the winter.',
  '**Power tools.** Pull the plug before you change anything that turns. Blow the dust out of the vents, coil the cable loosely, and look at it while you do: a nick in the cable is the end of the day for that tool.',
  '**Measuring.** Nobody drops a square twice. If it did fall, draw a line, turn it over and draw another: where they part, the square is out, and it becomes a very good straight edge.',
  '**And last:** everything has an outline on the wall. If the outline is empty and the tool isn’t in your hand, tell me who has it.',
].join('\n\n');

export type Keeping = {
  tools: ToolList;
  /** "tools" */
  things: string;
  /** Who else hears of what changes: "everybody in #workshop". */
  others?: string | undefined;
  /**
   * Becomes the holder when a tool is taken; a return passes null in its place.
   */
  askerId: string;
};

/**
 * Carries out one request and ends it with an answer. Reads and changes run inside the callbacks
 * of `desk.step`, and a change that others hear of goes through `mayTell` first. A callback that
 * gives undefined has changed nothing, and the answer after it says so.
 */
export async function followScript(
  request: Request,
  desk: Desk,
  { tools, things, others, askerId }: Keeping,
) {
  // These three are called without `tools` before them, so they have to work without `this`.
  const { all, describe, find } = tools;
  // "shopping list" becomes "the shopping list", while "tools" becomes "the list of tools".
  const list = /list$/.test(things) ? `the ${things}` : `the list of ${things}`;
  /** What is said where fewer people read isn't told to the others unasked. */
  async function mayTell(what: string) {
    // With nobody else to hear of it there is no question, and the change goes ahead.
    if (!others) return true;
    const by = await desk.ask(crypto.randomUUID(), { what: `Tell ${others} by ${list}: ${what}` });
    // The refusal is answered here, so a caller that gets false just returns and says nothing
    // more.
    if (!by) await desk.say('Then it stays as it is.');
    return !!by;
  }
  const read = (arg: string) =>
    desk.step('read', arg, () => all().map(describe).join('\n') || 'Nothing is on it.');
  /** The tool that is meant, or nothing after having said so. */
  async function look(words: string) {
    // A function and not a value: the list is searched again after the step, so the caller gets
    // the tool as it is then, or undefined if it went meanwhile.
    const found = () => find(words);
    const isThere = await desk.step('find', words, () => {
      const tool = found();
      return tool && describe(tool);
    });
    if (!isThere) await desk.say(`I have no “${words}” on the list, or more than one that fits.`);
    return isThere ? found() : undefined;
  }

  switch (request.kind) {
    case 'care':
      return desk.say(CARE);

    case 'list': {
      await read(list);
      const lines = all().map((tool) => `- ${describe(tool)}`);
      return desk.say(lines.join('\n') || 'The list is empty. Tell me what to **add**.');
    }

    case 'who': {
      const tool = await look(request.tool);
      // A place without a holder is described as well; "is free" is for a tool that has neither.
      if (tool)
        await desk.say(tool.holder || tool.place ? `${describe(tool)}.` : `${tool.name} is free.`);
      return;
    }

    case 'take':
    case 'return': {
      const tool = await look(request.tool);
      if (!tool) return;
      const takes = request.kind === 'take';
      if (!(await mayTell(`“${tool.name}” ${takes ? 'is with you' : 'is back'}`))) return;
      const isDone = await desk.step('edit', tool.name, () => {
        // The question in `mayTell` can stay open for long. If the tool was free when it was
        // looked up and somebody took it before the yes came, the holders differ, nothing is lent
        // and the answer asks to look again.
        if (all().find(({ id }) => id === tool.id)?.holder !== tool.holder) return undefined;
        tools.lend(tool, takes ? askerId : null);
        return takes ? 'Lent' : 'Free again';
      });
      if (!isDone) return desk.say(`Somebody has changed “${tool.name}” meanwhile. Look again.`);
      return desk.say(
        takes ? `Noted: the ${tool.name} is with you.` : `Thanks, the ${tool.name} is free again.`,
      );
    }

    case 'add': {
      // One question covers all the names, so a no leaves every one of them off the list.
      if (!(await mayTell(`${quoted(request.tools)} on it`))) return;
      let known = false;
      for (const name of request.tools) {
        const isNew = await desk.step('write', name, () => {
          // Only the same name, but for capitals, counts as known. Should `find` answer "saw" with
          // "Band saw", "saw" is still added.
          if (find(name)?.name.toLowerCase() === name.toLowerCase()) return undefined;
          tools.add(name);
          return 'Added';
        });
        known ||= !isNew;
      }
      return desk.say(known ? 'Done. What was on the list already stays as it was.' : 'Done.');
    }

    case 'strike': {
      if (!(await mayTell(`${quoted(request.tools)} off it`))) return;
      let struck = false;
      for (const name of request.tools) {
        const tool = await look(name);
        // `look` has said already what it couldn't find, so the rest of the names go on. If none
        // is found, no "Done." follows.
        if (!tool) continue;
        struck = await desk.step('delete', tool.name, () => {
          tools.strike(tool);
          return 'Struck off';
        });
      }
      if (struck) await desk.say('Done.');
      return;
    }

    case 'stock': {
      const tick = desk.plan(['Read the list', 'Find what is out', 'Sum it up']);
      await read(list);
      tick();
      // Only a holder makes a tool count as out, not a place. With 5 tools of which 2 have a
      // holder, the sum says 5 and 2.
      const out = () => all().filter(({ holder }) => holder);
      await desk.step(
        'find',
        `${things} that are out`,
        () => out().map(describe).join('\n') || 'None',
      );
      tick();
      await desk.say(
        `${all().length} ${things} are on the list, and ${out().length} of them are out.`,
      );
      return tick();
    }

    case 'empty': {
      // What comes onto it while somebody thinks about that stays.
      const listed = all();
      const count = listed.length;
      // Asked even when there are no `others`, unlike the changes above.
      const isFine = await desk.ask('empty', {
        what: `Empty ${list}`,
        why: `${count} ${things} are on it${others ? `, for ${others}` : ''}.`,
      });
      if (!isFine) return desk.say('Then it stays as it is.');
      await desk.step('delete', list, () => {
        for (const tool of listed) tools.strike(tool);
        return `${count} ${things} struck off`;
      });
      // Read anew after the step: what is left now wasn't in `listed`.
      return desk.say(
        all().length ? 'Done. What was added meanwhile is still on it.' : 'The list is empty.',
      );
    }
  }
}

const quoted = (names: readonly string[]) => names.map((name) => `“${name}”`).join(', ');
