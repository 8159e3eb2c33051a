/** The faces that people can pick for a bot. Any other word gives one as well. */
export const BOT_FACES = [
  'comet',
  'bloom',
  'orbit',
  'ember',
  'tide',
  'spark',
  'moss',
  'dusk',
  'pebble',
  'fern',
  'frost',
  'petal',
] as const;
