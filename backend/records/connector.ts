/** Tools of a service elsewhere, which bots use. */
export type Connector = {
  name: string;
  url: string;
  /** What calls it in a chat, as "/global:tool-list". */
  command?: string;
  /** "unknown" until somebody has tried it. */
  status: 'unknown' | 'ready' | 'needs_sign_in' | 'failed';
  /** Why it failed, or needs a sign-in. */
  error?: string;
  signedIn: boolean;
  tools: ConnectorTool[];
  /** It stands in the place of a server's connector to the same service. */
  replacesGlobal?: boolean;
};

export type ConnectorTool = {
  name: string;
  description?: string;
  /** One that doesn't say so may change things. */
  readOnly?: boolean;
};

export type ConnectorList = {
  connectors: Connector[];
  /** The asking person may change them. */
  canEdit: boolean;
  /** "global" for a server's own, else the environment's part of the commands. */
  level: string;
  /** Those of the server, seen from a project. */
  global?: { connectors: Connector[] };
};

/** What the directory knows of a service. */
export type ConnectorListing = {
  id: string;
  title: string;
  url: string;
  icon?: string;
  description: string;
  reviewed: boolean;
  website?: string;
};
