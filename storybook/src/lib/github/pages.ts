import { createContext } from 'react';

/** Whether repositories and pull requests have pages on GitHub. Without them, nothing leads there. */
export const GithubPagesContext = createContext(true);
