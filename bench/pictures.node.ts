/** How long a window holds still at most while a picture comes, however large that is. */
import { crc32, deflateSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { startBackend } from '#backend/local/start-backend.ts';
import { type Figure, median } from '#bench/figure.ts';
import { createPrograms } from '#bench/program.ts';
import { createRpc } from '#realtime/rpc.ts';

const ROUNDS = 5;
/** What comes late, such as the drawing itself, counts, too. */
const AFTERWARDS_MS = 1_000;

/**
 * One PNG chunk: the length counts the content alone, while the checksum covers the kind and the
 * content. The 13 bytes of an `IHDR` thus give a length of 13, a checksum over 17 bytes and a
 * chunk of 25.
 */
function chunk(kind: string, content: Buffer) {
  const named = Buffer.concat([Buffer.from(kind), content]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(content.length);
  sum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, sum]);
}

/** An empty picture, which is a small file however large it shows. */
function drawPng(side: number) {
  // Width and height take the first eight bytes. Those left at zero after the bit depth mean
  // greyscale, the standard compression and filter, and no interlacing.
  const header = Buffer.alloc(13);
  header.writeUInt32BE(side);
  header.writeUInt32BE(side, 4);
  // One bit for each pixel.
  header[8] = 1;
  // Each row is a filter byte and its pixels, eight to a byte and rounded up. For a side of 300
  // that is 39 bytes a row and 11,700 in all; for 22,000 it is about 60 million, all zeros, which
  // deflate to very little.
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.alloc(side * (1 + Math.ceil(side / 8))))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

/** The longest time between two frames until `come` is through, in milliseconds. */
async function longestWait(page: Page, come: () => Promise<unknown>) {
  // A handle leaves the object in the page, where the frame loop goes on writing to it until the
  // second `evaluate` reads it.
  const watching = await page.evaluateHandle(() => {
    const watch = { longest: 0, before: performance.now(), on: true };
    const look = () => {
      const now = performance.now();
      // A blocked page gets no frames, so the gap shows up in the first frame after the block.
      watch.longest = Math.max(watch.longest, now - watch.before);
      watch.before = now;
      if (watch.on) requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
    return watch;
  });
  await come();
  await page.waitForTimeout(AFTERWARDS_MS);
  return watching.evaluate((watch) => {
    // Ends the loop at its next frame. Otherwise one more loop would stay behind in the same page
    // with each round.
    watch.on = false;
    return watch.longest;
  });
}

export default async function benchPictures(): Promise<Figure[]> {
  const backend = await startBackend({ test: true, mail: () => {} });
  const programs = await createPrograms(backend.address);
  const [ours, bare] = [await programs.ours(), await programs.bare()];
  try {
    const { address } = backend.newPerson('ann');
    const ann = createRpc({ baseUrl: address });
    const channelId = backend.tables.channels.find(({ name }) => name === 'general')?._id ?? '';
    // The pictures are sent to this channel, so it has to be open in the window before the first
    // one comes.
    await ours.page.getByRole('button', { name: 'general' }).first().click();
    await ours.page.getByRole('textbox', { name: /^Message/ }).waitFor();

    // The upload only stores the file and gives back its key; the message that names this key is
    // what brings the picture into the channel.
    async function send(name: string, body: Buffer) {
      const url = `${address}/api/uploads?name=${name}`;
      const headers = { 'content-type': 'image/png' };
      const stored = await fetch(url, { method: 'POST', headers, body: new Uint8Array(body) });
      const { key } = (await stored.json()) as { key: string };
      await ann.messages.send({ channelId, text: '', files: [{ key, name }] });
    }
    /** Drawn, or there to be saved. */
    const shown = (page: Page, name: string) =>
      page.waitForFunction((wanted) => {
        // `naturalWidth` is 0 until the picture has loaded, and 0 lets the check fall through to
        // the download button. The wait goes on until one of the two is truthy.
        const picture = document.querySelector<HTMLImageElement>(`img[alt="${wanted}"]`);
        return picture?.naturalWidth || document.querySelector(`[aria-label="Download ${wanted}"]`);
      }, name);

    const small = drawPng(300);
    // Measured once, with the small picture only, and set beside each of the four sizes below.
    const plain: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const name = `plain-${round}.png`;
      const come = async () => {
        const src = `data:image/png;base64,${small.toString('base64')}`;
        // This function runs in the page and can't see the variables around it, so the name and
        // the source are handed over as an argument.
        await bare.page.evaluate(
          ([alt, address]) =>
            document.body.append(Object.assign(new Image(), { alt, src: address })),
          [name, src] as const,
        );
        await shown(bare.page, name);
      };
      plain.push(await longestWait(bare.page, come));
    }

    const figures: Figure[] = [];
    for (const side of [300, 4_000, 8_000, 22_000]) {
      // Drawn before the watch begins, once for all rounds of this size.
      const picture = drawPng(side);
      const times: number[] = [];
      for (let round = 0; round < ROUNDS; round++) {
        // A name of its own for each round, as `shown` would otherwise find the picture of an
        // earlier round and return at once.
        const name = `${side}-${round}.png`;
        const come = async () => {
          // Upload and sending fall within the watched time, but only add to the result if they
          // keep the window from drawing.
          await send(name, picture);
          await shown(ours.page, name);
        };
        times.push(await longestWait(ours.page, come));
      }
      figures.push({
        name: `longest wait while one of ${side} pixels a side comes, beside a plain page`,
        ours: median(times),
        bare: median(plain),
        unit: 'ms',
      });
    }
    return figures;
  } finally {
    // Both programs have to end before `remove` deletes the folder that holds their profiles.
    await ours.quit();
    await bare.quit();
    await backend.close();
    programs.remove();
  }
}
