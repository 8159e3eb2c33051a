/** What shows inline as a picture. */
export const INLINE_TYPES = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/avif'];

/** The same as a file chooser takes it. */
export const IMAGE_TYPES = INLINE_TYPES.join();
