/** How somebody's answer to a question stands, wherever the question shows. */
export type AnswerState = {
  /** What they have typed so far. */
  readonly draft: string;
  /** The answer that is on its way. */
  readonly sending?: string | undefined;
  readonly error?: string | undefined;
  readonly onWrite: (text: string) => void;
  /** Without a text, the draft goes out. */
  readonly onSend: (text?: string) => void;
};
