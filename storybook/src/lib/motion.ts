export const glide = { duration: 0.18, ease: [0.2, 0.75, 0.3, 1] } as const;
export const exit = { duration: 0.12, ease: [0.2, 0.75, 0.3, 1] } as const;
export const snap = { type: 'spring', stiffness: 600, damping: 38 } as const;
