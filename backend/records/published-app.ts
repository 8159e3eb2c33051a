/** An app that a bot has published. */
export type PublishedApp = {
  /** The bot that built it. */
  projectId: string;
  slug: string;
  url?: string;
  /** Who published it. */
  by: string;
  at: number;
  /** Only people of the company get in. */
  protected: boolean;
};

export type AppDomains = {
  domains: AppDomain[];
  /** Whom company sign-in would let in, by their email domains. */
  signInDomains: string[];
  /** Whom it lets in while it is on. */
  protected?: string[];
};

export type AppDomain = {
  domainId: string;
  hostname: string;
  /** "active" once it leads to the app. */
  status: string;
  /** What its owner has to tell DNS. */
  dns?: { type: string; name: string; target: string };
};
