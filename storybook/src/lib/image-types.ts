/** What shows inline as a picture, as a file chooser takes it. */
export const IMAGE_TYPES = 'image/png,image/jpeg,image/gif,image/webp,image/avif';
