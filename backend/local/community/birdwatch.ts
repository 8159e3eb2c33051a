/*
 * Describes a second server as plain data, which `found.ts` turns into a server, channels and
 * messages. As `forEverybody` is false, it is listed there instead of taking in new accounts. It
 * names no admin, and that role is then simply left out.
 */
import type { Settlement } from '#backend/local/community/talk.ts';

/**
 * In minutes, like `ago`: `3 * DAY - 20` is 4300, so that answer comes 20 minutes after the line
 * at 4320.
 */
const DAY = 1_440;

/** A public server that nobody is in from the start, so that there is something to find. */
export const BIRDWATCH: Settlement = {
  name: 'Saltmarsh Birdwatch',
  description: 'What flies, wades and nests between the harbour and the old sluice.',
  rules: 'Never post where a nest is.\n\nDogs stay on the lead, and so do we.',
  forEverybody: false,
  owner: 'pia',
  moderator: 'wen',
  members: ['jonah', 'amara'],
  talks: [
    {
      name: 'sightings',
      type: 'text',
      topic: 'What, when and roughly where',
      lines: [
        { by: 'pia', ago: 3 * DAY, text: 'Two avocets behind the sluice, just after sunrise.' },
        {
          by: 'jonah',
          ago: 3 * DAY - 20,
          text: 'I saw two white blobs. I trust you on the rest.',
          reactions: { '😂': ['pia', 'wen'] },
        },
        { by: 'wen', ago: 400, text: 'The swifts are back over the chandlery!' },
      ],
    },
    {
      name: 'walks',
      type: 'text',
      topic: 'Sundays at seven, rain or shine',
      lines: [
        {
          by: 'pia',
          ago: 2 * DAY,
          text: 'Sunday: from the slipway to the hide and back. Bring a flask.',
          pinned: true,
        },
      ],
    },
  ],
};
