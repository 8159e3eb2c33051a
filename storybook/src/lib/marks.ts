/**
 * The icon and colour that people pick for a place: a project, a channel, a group, a thread or a
 * server.
 *
 * Both are kept as names. The icons are few and hand-picked, so that every stored name can be drawn
 * and the picker opens at once; each theme draws the colours in its own shades.
 */
import type { MarkRecord } from '#backend/records/mark.ts';

/**
 * Either field may be missing or null, and both mean that nothing was picked: `markRecord` turns
 * the two into null. The names are plain strings here, so a stored icon has to pass `isMarkIcon`
 * before it can be used as a key of `MARK_ICONS`.
 */
export type Mark = {
  readonly icon?: string | null | undefined;
  readonly color?: string | null | undefined;
};

/** As the backend is told it. */
export const markRecord = (mark: Mark | null): MarkRecord => ({
  icon: mark?.icon ?? null,
  color: mark?.color ?? null,
});

/** Each icon with the words that it is found by, in the order of the picker. */
export const MARK_ICONS = {
  folder: 'files directory',
  'folder-kanban': 'project board tasks',
  briefcase: 'work business job office',
  code: 'dev programming brackets',
  terminal: 'console command shell',
  database: 'data storage table',
  server: 'host machine computer',
  cloud: 'weather sky hosting',
  'git-branch': 'version fork repository',
  bug: 'insect error issue beetle',
  wrench: 'tool fix repair settings',
  hammer: 'tool build construction workshop',
  'flask-conical': 'science lab experiment chemistry',
  atom: 'science physics molecule',
  cpu: 'processor hardware computer',
  bot: 'robot ai assistant',
  sparkles: 'magic ai new shine',
  brain: 'mind think ai',
  rocket: 'launch ship fast',
  zap: 'lightning bolt fast power',
  flame: 'fire hot burn',
  target: 'aim goal focus',
  trophy: 'award win prize cup',
  flag: 'country milestone report finish',
  star: 'favorite best rating important',
  heart: 'love like favorite health',
  lightbulb: 'idea light inspiration tip',
  puzzle: 'jigsaw game plugin extension',
  box: 'package product cube',
  package: 'box ship delivery',
  layers: 'stack levels design',
  'layout-dashboard': 'overview panels widgets',
  'chart-bar': 'graph statistics analytics data',
  'chart-line': 'graph statistics analytics data',
  'chart-pie': 'graph statistics analytics data',
  'trending-up': 'growth increase rise sales',
  calculator: 'math numbers accounting sum',
  'dollar-sign': 'money price cash finance',
  wallet: 'money budget purse payment',
  'credit-card': 'money payment bank',
  'shopping-cart': 'buy shop basket groceries',
  store: 'shop market business sale',
  receipt: 'bill invoice expenses tax',
  scale: 'law justice balance weight',
  landmark: 'bank government museum history',
  'building-2': 'office company city work',
  house: 'home',
  'map-pin': 'location place address',
  globe: 'world internet web language',
  compass: 'direction navigation explore',
  map: 'travel location route',
  plane: 'travel flight trip holiday',
  car: 'drive vehicle traffic',
  bike: 'bicycle cycling ride sport',
  mountain: 'hiking climbing nature',
  'tree-pine': 'forest nature wood christmas',
  leaf: 'plant nature garden green',
  'flower-2': 'plant garden spring nature',
  sun: 'weather summer day light',
  moon: 'night sleep dark',
  snowflake: 'winter cold snow ice',
  umbrella: 'rain weather insurance',
  'message-circle': 'chat talk comment',
  'messages-square': 'chat talk discussion forum',
  megaphone: 'announcement news marketing loud',
  bell: 'notification alert reminder ring',
  mail: 'email letter post envelope',
  inbox: 'mail received tray',
  send: 'paper plane message',
  phone: 'call telephone contact',
  video: 'camera call movie meeting',
  mic: 'microphone voice podcast record',
  headphones: 'music audio listen support',
  music: 'song notes sound band',
  radio: 'broadcast signal podcast',
  camera: 'photo picture',
  image: 'photo picture gallery',
  film: 'movie cinema video',
  palette: 'art paint color design',
  'pen-tool': 'design vector draw',
  brush: 'art paint draw',
  pencil: 'write edit draw',
  presentation: 'slides talk meeting training',
  'book-open': 'read guide story',
  book: 'read novel literature',
  library: 'books read shelf',
  'notebook-pen': 'notes journal diary write',
  'file-text': 'document page article',
  'clipboard-list': 'tasks plan survey',
  'list-checks': 'tasks todo done',
  'square-check': 'task todo done vote',
  calendar: 'date event schedule plan',
  clock: 'time hours watch',
  timer: 'time stopwatch countdown',
  hourglass: 'time wait sand',
  'graduation-cap': 'education university student degree',
  school: 'education class learn teacher',
  users: 'people team group members',
  user: 'person people profile account',
  smile: 'happy face emoji fun',
  'party-popper': 'celebration confetti birthday fun',
  gift: 'present birthday surprise',
  cake: 'birthday dessert baking',
  coffee: 'cafe tea drink break',
  pizza: 'food lunch snack',
  utensils: 'food restaurant cooking kitchen',
  wine: 'drink glass bar alcohol',
  'gamepad-2': 'games play controller console',
  dices: 'games luck random board',
  ghost: 'halloween spooky fun',
  skull: 'death danger halloween pirate',
  cat: 'animal pet kitten',
  dog: 'animal pet puppy',
  bird: 'animal wings nature',
  fish: 'animal sea food',
  rabbit: 'animal pet bunny',
  'paw-print': 'animal pet cat dog',
  dumbbell: 'sport gym fitness training',
  activity: 'pulse health monitor',
  'heart-pulse': 'health fitness medical',
  stethoscope: 'doctor health medical',
  pill: 'medicine drug health',
  shield: 'security protection safe',
  lock: 'security private password',
  key: 'password access',
  eye: 'view watch see',
  search: 'find magnifier look',
  anchor: 'boat harbor sea sailing',
  ship: 'boat sea cruise',
  tent: 'camping outdoors holiday festival',
  crown: 'king queen royal vip',
  gem: 'diamond jewel precious',
  infinity: 'endless forever loop',
  hash: 'channel number tag',
  'at-sign': 'mention email',
  tag: 'label price category',
  bookmark: 'save favorite later',
  archive: 'storage old box',
  'trash-2': 'delete bin garbage waste',
  recycle: 'environment reuse green waste',
  battery: 'charge energy power',
  plug: 'power electricity socket',
  wifi: 'internet wireless network',
  satellite: 'space signal orbit',
  orbit: 'space planets astronomy',
  telescope: 'space astronomy stars',
  microscope: 'science lab biology research',
  dna: 'science biology genetics',
  earth: 'world planet global',
  shapes: 'geometry forms design',
  circle: 'shape round dot',
  square: 'shape',
  triangle: 'shape',
  hexagon: 'shape',
} as const;

/**
 * Taken from the keys of the table, so a new entry there widens this type by itself, and a removed
 * one makes code that still names it fail to compile.
 */
export type MarkIconName = keyof typeof MARK_ICONS;

/**
 * `as const` keeps each entry as its own literal type. Without it `MarkColor` would widen to any
 * string.
 */
export const MARK_COLORS = [
  'gray',
  'red',
  'orange',
  'amber',
  'green',
  'teal',
  'blue',
  'violet',
  'pink',
] as const;

export type MarkColor = (typeof MARK_COLORS)[number];

/**
 * Takes `unknown`, so that values from outside can be checked as they come; anything but a string
 * is refused before the lookup. `Object.hasOwn` looks at the table's own keys alone, so inherited
 * names such as "toString" or "constructor" don't pass for icons.
 */
export function isMarkIcon(name: unknown): name is MarkIconName {
  return typeof name === 'string' && Object.hasOwn(MARK_ICONS, name);
}

/** The icons that every word of the query leads to, best first; all of them without a word. */
export function searchMarkIcons(query: string): MarkIconName[] {
  // Splitting leaves empty strings where the query begins or ends with a blank: "  zebra " gives
  // "", "zebra", "". They have to go, since every name includes the empty string. The query alone
  // is put in lower case, so names and words in `MARK_ICONS` must be written in lower case to be
  // found.
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  // All words decide whether an icon matches, but the first alone decides its rank.
  const [first] = words;
  // `Object.keys` is typed as plain strings; the guard drops nothing here and gives them their
  // type back. The keys come in the order they are written in, because none of them looks like a
  // whole number, which would move to the front.
  const names = Object.keys(MARK_ICONS).filter(isMarkIcon);
  if (first === undefined) return names;

  // An icon has to satisfy each word, though each may do so in its own way: "chart pie" leaves
  // just `chart-pie`, as the other charts have nothing for "pie".
  const matches = (name: MarkIconName) => {
    // The parts of the name and the words listed for it are searched alike.
    const terms = [...name.split('-'), ...MARK_ICONS[name].split(' ')];
    // A word may stand anywhere in the name, but has to begin a listed word. So "ark" finds
    // `bookmark` through its name, while `moon` stays out although "dark" is among its words.
    return words.every(
      (word) => name.includes(word) || terms.some((term) => term.startsWith(word)),
    );
  };
  // Lower is better: 0 where the whole name begins with the first word, 1 where a later part of it
  // does, 2 for every other match. For "tool", `pen-tool` gets 1, while `wrench` and `hammer` get
  // 2 because the word is merely listed for them.
  const score = (name: MarkIconName) => {
    if (name.startsWith(first)) return 0;
    return name.split('-').some((part) => part.startsWith(first)) ? 1 : 2;
  };
  // Sorting is stable, so icons of the same score keep the order of the picker: "ship" gives
  // `ship` with 0, then `rocket` before `package`, both with 2.
  return names.filter(matches).sort((one, other) => score(one) - score(other));
}

/** The name as people say it: "building-2" is a building. */
export function markLabel(name: string): string {
  // The number goes first, while its hyphen still marks it; the other way round "building-2" would
  // end as "building 2". Digits are dropped at the end of a name alone, and a name that isn't in
  // the table is turned into words just the same.
  return name.replace(/-\d+$/, '').replaceAll('-', ' ');
}

/** The label where it stands alone, as in a tooltip. */
export function markTitle(name: string): string {
  const label = markLabel(name);
  // Raises the first letter and no other, so "folder-kanban" becomes "Folder kanban". An empty
  // name stays empty, since `charAt` gives an empty string beyond the end.
  return label.charAt(0).toUpperCase() + label.slice(1);
}
