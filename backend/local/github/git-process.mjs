/**
 * Starts `git` for the backend.
 *
 * A process with much memory takes long to start another one, and everybody's messages would wait for
 * that. This one has next to none. It is plain JavaScript, run from its source.
 */
import { spawn } from 'node:child_process';

/** Runs programs, each of which reads what the one before has written. Gives what the last one wrote. */
function run({ steps, input, most, isCut, time }) {
  return new Promise((resolve) => {
    let problem = '';
    let [isLarge, isLate, isMissing] = [false, false, false];
    const codes = [];
    const started = steps.map(({ args, cwd, env }, index) => {
      const git = spawn('git', args, { cwd, env: { ...process.env, ...env } });
      git.stderr.on('data', (chunk) => {
        problem = (problem + chunk).slice(0, 2_000);
      });
      // It may end before it has read everything.
      git.stdin.on('error', () => {});
      git.on('error', ({ code, message }) => {
        isMissing ||= code === 'ENOENT';
        problem ||= message;
      });
      git.on('close', (code) => {
        codes[index] = code;
        if (Object.keys(codes).length < steps.length) return;
        clearTimeout(timer);
        const output = Buffer.concat(chunks);
        resolve({ codes, output, problem, isLarge, isLate, isMissing });
      });
      return git;
    });
    const end = () => {
      for (const git of started) git.kill('SIGKILL');
    };
    const timer = setTimeout(() => {
      isLate = true;
      end();
    }, time);

    const chunks = [];
    let size = 0;
    for (const [index, git] of started.entries()) {
      const next = started[index + 1];
      if (next) git.stdout.pipe(next.stdin);
    }
    started.at(-1).stdout.on('data', (chunk) => {
      const room = most - size;
      size += chunk.length;
      if (room >= chunk.length) chunks.push(chunk);
      else if (isCut) chunks.push(chunk.subarray(0, Math.max(0, room)));
      else {
        isLarge = true;
        end();
      }
    });
    started[0].stdin.end(input);
  });
}

process.on('message', async ({ id, ...work }) => {
  const answer = await run(work);
  // Whoever asked may be gone.
  if (process.connected) process.send({ id, ...answer });
});
process.on('disconnect', () => process.exit());
