/**
 * The files of a repository in the shell of a bot.
 *
 * It knows them by name and size. What they hold is asked of `git` as it is read, and let go of again, so
 * they may be many and large. Only what is changed stays in memory.
 */
import { readSync, writeSync } from 'node:fs';

const MAX_WRITTEN = 50_000_000;
const TIME = new Date();

const fail = (code, what, path) => {
  throw new Error(`${code}: ${what}, '${path}'`);
};

const noSuch = (path) => fail('ENOENT', 'no such file or directory', path);

/**
 * `/src//./a.js` becomes `src` and `a.js`, and `/` becomes no parts at all. A `..` stays as it is.
 */
const partsOf = (path) => path.split('/').filter((name) => name && name !== '.');

/** Each line asks for one object, and the answer comes before the next. */
function readerOf(line) {
  const chunk = Buffer.alloc(65_536);
  let held = Buffer.alloc(0);
  function more() {
    // Waits for the answer and holds up the whole process meanwhile, which lets `changes` and
    // `#bytes` work without promises. Reading nothing means that the other side has closed the
    // line.
    const size = readSync(line, chunk);
    if (!size) throw new Error('EIO: the repository can’t be read');
    held = Buffer.concat([held, chunk.subarray(0, size)]);
  }
  // An answer is a header with the size as its third word, a line break, the bytes and another
  // line break. If the size is 5 and `hel` came along with the header, `at` is 3 and three more
  // bytes are read straight into the result: the last two and the line break.
  return (id) => {
    writeSync(line, `${id}\n`);
    while (!held.includes(10)) more();
    const end = held.indexOf(10);
    const size = Number(held.toString('latin1', 0, end).split(' ')[2]);
    // An answer without a size has no bytes to wait for.
    if (!Number.isInteger(size)) throw new Error('EIO: the repository can’t be read');
    // One more for the line break behind the bytes. Left on the line, it would be taken for the
    // beginning of the next answer.
    const bytes = Buffer.alloc(size + 1);
    let at = held.copy(bytes, 0, end + 1);
    held = held.subarray(end + 1 + at);
    while (at < bytes.length) {
      const count = readSync(line, bytes, at, bytes.length - at);
      if (!count) throw new Error('EIO: the repository can’t be read');
      at += count;
    }
    return bytes.subarray(0, size);
  };
}

export class CopiedFiles {
  #read;
  /**
   * A folder is a Map by name, a file an object with `mode`, `size` and either an `id`, for what
   * `git` has, or `bytes`. File objects are replaced and not altered in place; `changes` and `cp`
   * rely on it.
   */
  #root = new Map();
  #known = new Map();
  #written = 0;

  constructor(line) {
    this.#read = readerOf(line);
  }

  /** Takes all files anew, as `git` lists them. */
  take(listing) {
    this.#root = new Map();
    for (const line of Buffer.from(listing).toString().split('\0')) {
      const tab = line.indexOf('\t');
      // A line reads like `100644 blob`, the id and the size, then a tab and the path. Sizes may
      // be padded, hence several spaces. The empty piece after a last zero byte has no type and is
      // passed over below.
      const [mode, type, id, size] = line.slice(0, tab).split(/ +/);
      // Links and other repositories inside this one are left out. They aren't in `#known` either,
      // so they don't count as deleted later.
      if (type !== 'blob' || mode === '120000') continue;
      this.#put(line.slice(tab + 1), { id, mode, size: Number(size) });
    }
    this.#known = this.#all();
  }

  /** What has changed since they were taken or this was asked. */
  changes() {
    const now = this.#all();
    const changes = [...this.#known.keys()].filter((path) => !now.has(path)).map((path) => [path]);
    for (const [path, file] of now) {
      const before = this.#known.get(path);
      // The same object means an untouched file, and nothing has to be read for it.
      if (file === before) continue;
      const { bytes, id, mode } = file;
      if (bytes && before && before.size === bytes.length) {
        if (!Buffer.compare(before.bytes ?? this.#read(before.id), bytes)) continue;
      }
      // A file of `git` that was only copied, moved or given another mode still has its `id`, so
      // its bytes needn't be sent.
      changes.push([path, { ...(bytes ? { bytes } : { id }), mode }]);
    }
    this.#known = now;
    return changes;
  }

  /**
   * Paths come without a slash in front, such as `src/a.js`. Empty folders leave no trace, as in
   * `git`.
   */
  #all(folder = this.#root, above = '', found = new Map()) {
    for (const [name, node] of folder) {
      if (node instanceof Map) this.#all(node, `${above}${name}/`, found);
      else found.set(above + name, node);
    }
    return found;
  }

  /**
   * `/` gives the root itself. A name below a file gives undefined, like one that is missing.
   */
  #find(path) {
    let node = this.#root;
    for (const name of partsOf(path)) node = node instanceof Map ? node.get(name) : undefined;
    return node;
  }

  #folder(path) {
    const node = this.#find(path) ?? noSuch(path);
    return node instanceof Map ? node : fail('ENOTDIR', 'not a directory', path);
  }

  #put(path, node) {
    const parts = partsOf(path);
    const last = parts.pop() ?? fail('EISDIR', 'is a directory', path);
    let folder = this.#root;
    for (const name of parts) {
      const next = folder.get(name) ?? new Map();
      if (!(next instanceof Map)) fail('ENOTDIR', 'not a directory', path);
      folder.set(name, next);
      folder = next;
    }
    folder.set(last, node);
  }

  #bytes(path) {
    const node = this.#find(path) ?? noSuch(path);
    if (node instanceof Map) fail('EISDIR', 'illegal operation on a directory', path);
    // What `git` sends isn't put into the node, so reading again asks again.
    return node.bytes ?? this.#read(node.id);
  }

  async readFileBuffer(path) {
    return this.#bytes(path);
  }
  async readFileBytes(path) {
    return this.#bytes(path).toString('latin1');
  }
  async readFile(path, options) {
    const encoding = typeof options === 'string' ? options : options?.encoding;
    return this.#bytes(path).toString(encoding ?? 'utf8');
  }

  async writeFile(path, content, options) {
    this.writeFileSync(path, content, options);
  }
  writeFileSync(path, content, options) {
    const encoding = typeof options === 'string' ? options : options?.encoding;
    const bytes = Buffer.from(content, encoding ?? 'utf8');
    const before = this.#find(path);
    if (before instanceof Map) fail('EISDIR', 'illegal operation on a directory', path);
    // Counts the difference: 25 bytes over 10 written before add 15, but over a file from `git`
    // the full 25.
    this.#written += bytes.length - (before?.bytes?.length ?? 0);
    if (this.#written > MAX_WRITTEN) fail('ENOSPC', 'no space left on device', path);
    this.#put(path, { bytes, size: bytes.length, mode: before?.mode ?? '100644' });
  }
  async appendFile(path, content, options) {
    const encoding = typeof options === 'string' ? options : options?.encoding;
    const before = this.#find(path) ? this.#bytes(path) : Buffer.alloc(0);
    await this.writeFile(path, Buffer.concat([before, Buffer.from(content, encoding ?? 'utf8')]));
  }
  async createExclusive(path, { directory }) {
    if (this.#find(path)) fail('EEXIST', 'file already exists', path);
    if (directory) this.#put(path, new Map());
    else this.writeFileSync(path, '');
  }

  async exists(path) {
    return this.#find(path) !== undefined;
  }
  async stat(path) {
    const node = this.#find(path) ?? noSuch(path);
    const isDirectory = node instanceof Map;
    const mode = isDirectory || node.mode === '100755' ? 0o755 : 0o644;
    const size = isDirectory ? 0 : node.size;
    return { isFile: !isDirectory, isDirectory, isSymbolicLink: false, mode, size, mtime: TIME };
  }
  lstat(path) {
    return this.stat(path);
  }

  async mkdir(path, options) {
    this.mkdirSync(path, options);
  }
  mkdirSync(path, options) {
    const there = this.#find(path);
    if (there && !(options?.recursive && there instanceof Map)) {
      fail('EEXIST', 'file already exists', path);
    }
    const above = partsOf(path).slice(0, -1).join('/');
    // Without `recursive` the folder above must be there, and `#folder` throws if it isn't. With
    // it, `#put` makes those that are missing.
    if (!options?.recursive) this.#folder(above);
    if (!there) this.#put(path, new Map());
  }
  async readdir(path) {
    return [...this.#folder(path).keys()].sort();
  }
  async readdirWithFileTypes(path) {
    return [...this.#folder(path)]
      .map(([name, node]) => {
        const isDirectory = node instanceof Map;
        return { name, isFile: !isDirectory, isDirectory, isSymbolicLink: false };
      })
      .sort((a, b) => (a.name < b.name ? -1 : 1));
  }
  async rm(path, options) {
    const node = this.#find(path);
    if (!node) return options?.force ? undefined : noSuch(path);
    if (node instanceof Map && node.size && !options?.recursive) {
      fail('ENOTEMPTY', 'directory not empty', path);
    }
    const parts = partsOf(path);
    const last = parts.pop();
    // The root has no folder above to be deleted from, so it is emptied instead.
    if (last) this.#folder(parts.join('/')).delete(last);
    else this.#root.clear();
  }
  async cp(from, to, options) {
    const node = this.#find(from) ?? noSuch(from);
    if (!(node instanceof Map)) return this.#put(to, node);
    if (!options?.recursive) fail('EISDIR', 'is a directory', from);
    // Only the folders are made anew; file objects are shared, so copying a large file takes no
    // more memory for its bytes. The copy is finished before it is put in place, so copying a
    // folder into itself comes to an end.
    const copy = (folder) =>
      new Map([...folder].map(([name, one]) => [name, one instanceof Map ? copy(one) : one]));
    this.#put(to, copy(node));
  }
  async mv(from, to) {
    // The slashes at the end keep `a` from matching `ab`. Moving `a` to `a/b` or onto itself would
    // otherwise delete the copy along with what was copied.
    if (`${partsOf(to).join('/')}/`.startsWith(`${partsOf(from).join('/')}/`)) {
      fail('EINVAL', 'cannot move into itself', from);
    }
    await this.cp(from, to, { recursive: true });
    await this.rm(from, { recursive: true });
  }

  resolvePath(base, path) {
    const parts = [];
    for (const name of partsOf(path.startsWith('/') ? path : `${base}/${path}`)) {
      if (name === '..') parts.pop();
      else parts.push(name);
    }
    return `/${parts.join('/')}`;
  }
  getAllPaths() {
    return [...this.#all().keys()].map((path) => `/${path}`);
  }
  async chmod(path, mode) {
    const node = this.#find(path) ?? noSuch(path);
    if (node instanceof Map) return;
    // `git` keeps only whether a file can be run, so the owner's bit decides: 0o744 gives 100755,
    // and 0o640 gives 100644.
    this.#put(path, { ...node, mode: mode & 0o100 ? '100755' : '100644' });
  }
  async realpath(path) {
    return this.#find(path) ? this.resolvePath('/', path) : noSuch(path);
  }
  async utimes(path) {
    if (!this.#find(path)) noSuch(path);
  }
  async readlink(path) {
    return fail('EINVAL', 'invalid argument', path);
  }
  async symlink(_, path) {
    return fail('EPERM', 'a copy of a repository takes no new links', path);
  }
  /**
   * Unlike with a true hard link, writing to one of the two later leaves the other as it was.
   */
  async link(from, to) {
    return this.cp(from, to);
  }
}
