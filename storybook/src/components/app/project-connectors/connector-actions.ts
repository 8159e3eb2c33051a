import type { Connector, ConnectorListing } from '#backend/records/connector.ts';
import { failureWords } from '#storybook/src/lib/failure-words.ts';

/** For a service that doesn't let apps register themselves. */
export type OAuthClient = { readonly clientId: string; readonly clientSecret: string };

/** Where connectors belong, in words and in their commands. */
export type ConnectorLevel = {
  readonly name: string;
  /** "global" for what everybody in a server gets; empty where it isn't known. */
  readonly slug: string;
};

/** What can be done with the connectors of one environment. Each fails with a sentence for the person. */
export type ConnectorActions = {
  /** Nothing while they are being loaded. */
  readonly items: readonly Connector[] | undefined;
  readonly level?: ConnectorLevel | undefined;
  /** Those of the server, shown below a project's own. */
  readonly global?:
    | { readonly items: readonly Connector[]; readonly onManage?: (() => void) | undefined }
    | undefined;
  readonly onSearch: (query: string) => Promise<readonly ConnectorListing[]>;
  readonly onAdd: (link: { name: string; url: string }, client?: OAuthClient) => Promise<unknown>;
  /** Answers with false where nothing is left to do in the browser. */
  readonly onConnect: (name: string, client?: OAuthClient) => Promise<boolean>;
  readonly onCheck: (name: string) => Promise<unknown>;
  readonly onDisconnect: (name: string) => Promise<unknown>;
  readonly onRemove: (name: string) => Promise<unknown>;
  readonly onRefresh: () => Promise<readonly Connector[]>;
};

export const hostOf = (url: string): string => (URL.canParse(url) ? new URL(url).host : url);

export const messageOf = (failure: unknown): string =>
  failureWords(failure, 'Something went wrong. Try again.');

/** A service's own colour is on its main button, and nowhere else. */
export const BRAND_BUTTON =
  'bg-(--brand) text-(--brand-ink) hover:bg-(--brand) hover:brightness-95 active:bg-(--brand) active:brightness-90';
