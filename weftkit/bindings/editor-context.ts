import { createContext } from 'react';
import type { EditorAdapter } from '#weftkit/core/foundation/text/editor-adapter.ts';

/** The editor around, for popups that write into it. */
export const EditorContext = createContext<EditorAdapter | undefined>(undefined);
