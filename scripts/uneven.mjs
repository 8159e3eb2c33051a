/**
 * Has every server of this process answer as over a bad line: now at once, now after a while, but in
 * order. So tests show what they only got by luck, and the program what it only does on a good day.
 */
import { Server } from 'node:http';

const pause = () => (Math.random() < 0.3 ? Math.random() * 250 : Math.random() * 10);

function delayWrites(socket) {
  const write = socket._write;
  // Chunks are written one by one then, each after the one before.
  socket._writev = null;
  socket._write = (chunk, encoding, done) => {
    setTimeout(() => write.call(socket, chunk, encoding, done), pause());
  };
}

export function makeLinesUneven() {
  const emit = Server.prototype.emit;
  Server.prototype.emit = function (name, ...given) {
    if (name === 'connection') delayWrites(given[0]);
    if (name !== 'request') return emit.call(this, name, ...given);
    setTimeout(() => emit.call(this, name, ...given), pause());
    return true;
  };
}
