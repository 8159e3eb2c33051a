import { MessageSounds } from '#src/sounds/message-sounds.ts';
import type { Feature } from '#src/workspace/regions.ts';

export const sounds: Feature = { background: { sounds: MessageSounds } };
