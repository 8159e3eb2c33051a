/** Fails where the window has lost the focus, or the person has forbidden it. */
export const copyText = (text: string): Promise<void> => navigator.clipboard.writeText(text);
