/** Makes the production build, unless nothing has changed since the last one. */
export function build(): Promise<void>;
