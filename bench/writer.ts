/**
 * Somebody who writes one message after the other, whatever ends meanwhile: they go on where their words
 * were cut off, and send again what couldn't be sent.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { SEND_GIVE_UP_MS } from '#src/lib/backend/request.ts';

const LETTER_MS = 15;
const PAUSE_MS = 1_000;
/** A letter is on its way for so long, from its key to where it outlasts the program. */
const ON_ITS_WAY_MS = 50;
/** A start takes its time on a busy machine. */
const PATIENCE_MS = 90_000;
const LOOK_AGAIN_MS = 100;
/** Until a message that gets no answer says so, and a little more. */
const LONGEST_ANSWER_MS = 20_000;

const WORDS =
  'the oars are in the shed behind the boats and somebody has to paint them before March'.split(
    ' ',
  );

export type Writer = ReturnType<typeof createWriter>;

export function createWriter(name: string, report: (fault: string) => void) {
  let page: Page | undefined;
  /** When the last one was killed. */
  let ended = 0;
  let written = 0;
  /** Those that went out after later ones, as their writer wished. */
  const late = new Set<number>();
  /** When each was entered. */
  const enteredAt = new Map<number, number>();

  async function here() {
    const patience = Date.now() + PATIENCE_MS;
    while (!page) {
      if (Date.now() > patience) throw new Error(`${name}'s program doesn't come back`);
      await wait(LOOK_AGAIN_MS);
    }
    return page;
  }

  const field = (now: Page) => now.getByRole('textbox', { name: /^Message #/ });

  /** Those that stand there as not sent, in their order. */
  const unsent = (now: Page) =>
    now.getByText(/^Not sent\./).evaluateAll((notes, own) => {
      const number = new RegExp(`${own} (\\d+):`);
      return notes.map((note) => {
        let row: Element | null = note;
        while (row && !number.test(row.textContent ?? '')) row = row.parentElement;
        return Number(number.exec(row?.textContent ?? '')?.[1]);
      });
    }, name);

  async function sendAgain(now: Page) {
    const present = now.getByRole('button', { name: 'Jump to present' });
    // It may leave before the press.
    if (await present.isVisible()) await present.click({ timeout: PAUSE_MS }).catch(() => {});
    for (;;) {
      const left = await unsent(now);
      const [first] = left;
      if (first === undefined) return;
      // One after the other, and none while an earlier one is still on its way.
      if (written - first >= left.length) late.add(first);
      const again = now.getByRole('button', { name: 'Try again' }).first();
      // It may arrive before the press.
      await again.click({ timeout: PAUSE_MS }).catch(() => {});
      await wait(PAUSE_MS);
    }
  }

  async function say(text: string) {
    /** How much of it stood there, and when. */
    const typed: { length: number; at: number }[] = [];
    let entered = 0;
    for (;;) {
      const now = await here();
      try {
        await field(now).waitFor({ timeout: PATIENCE_MS });
        const left = (await field(now).innerText()).replaceAll('\u00a0', ' ').replace(/\n$/, '');
        const sure = typed.findLast(({ at }) => at < ended - ON_ITS_WAY_MS)?.length ?? 0;
        // What was entered has left the field, or is about to.
        if (entered && !left) return;
        if (!text.startsWith(left)) {
          report(`"${left}" stands in the field, where "${text}" was typed`);
          await field(now).fill('');
          continue;
        }
        if (!entered && left.length < sure) {
          report(`of "${text.slice(0, sure)}", only "${left}" is left in the field`);
        }
        await field(now).press('Control+End');
        const begun = left.length;
        typed.length = 0;
        for (let length = begun; length < text.length; length++) {
          await now.keyboard.type(text[length] ?? '');
          typed.push({ length: length + 1, at: Date.now() });
          await wait(LETTER_MS);
        }
        entered = Date.now();
        enteredAt.set(written, entered);
        await now.keyboard.press('Enter');
        return;
      } catch (error) {
        if (page === now) throw error;
      }
    }
  }

  return {
    name,
    /**
     * Whether its writer knew by then that it may come behind later ones: they sent it again, or it said that
     * it wasn't sent, and arrived all the same once the network was back.
     */
    isLate: (number: number, storedAt: number) =>
      late.has(number) || storedAt - (enteredAt.get(number) ?? 0) > SEND_GIVE_UP_MS,
    written: () => written,
    arrive(next: Page) {
      page = next;
    },
    leave() {
      page = undefined;
      ended = Date.now();
    },
    /** Sends what is left, until nothing says any more that it wasn't sent. */
    async finish() {
      for (let calm = 0; calm < LONGEST_ANSWER_MS; calm += PAUSE_MS) {
        const now = await here();
        const left = await unsent(now);
        if (left.length) calm = 0;
        await sendAgain(now);
        await wait(PAUSE_MS);
      }
    },
    async write(until: number) {
      while (Date.now() < until) {
        const now = await here();
        try {
          await field(now).waitFor({ timeout: PATIENCE_MS });
          await sendAgain(now);
        } catch (error) {
          if (page === now) throw error;
          continue;
        }
        written++;
        await say(`${name} ${written}: ${WORDS.slice(written % 7, 9 + (written % 5)).join(' ')}`);
        await wait(Math.random() * PAUSE_MS);
      }
    },
  };
}
