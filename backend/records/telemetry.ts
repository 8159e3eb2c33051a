/** Which outside services hear of crashes and of how the program is used; empty for none. */
export type TelemetryConfig = {
  sentryDsn?: string;
  environment?: string;
  posthogKey?: string;
  posthogHost?: string;
  /** The signed-in person, as the analytics know them. */
  distinctId?: string;
};
