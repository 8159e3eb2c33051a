/** All files of a bot lie below it. */
export const WORKSPACE = '/workspace/';

/** Without the folder that all of them are in. */
export const shortPath = (path: string) => path.slice(WORKSPACE.length);
