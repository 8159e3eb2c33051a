import { useSyncExternalStore } from 'react';
import { session } from '#src/lib/backend/link.ts';

/** Whether nobody is signed in; nothing until that is known. */
export const useSignedOut = () => useSyncExternalStore(session.subscribe, session.signedOut);
