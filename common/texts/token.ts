/** A chip that stands for something in a text; the caret steps over it as over one character. */
export type Token = {
  /** Unique within its value, and given by the model. */
  id: string;
  type: string;
  value: string;
  label: string;
  status?: 'pending' | 'unresolved' | undefined;
  /** The caller's own, compared by identity. */
  data?: unknown;
};

/** A token that the model has yet to give an id. */
export type NewToken = Omit<Token, 'id'> & { id?: string };
