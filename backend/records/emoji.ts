/** A picture of a server's own that texts call by ":name:". */
export type EmojiRecord = { id: string; name: string; url: string };
