/** What a combobox shows while it's closed: a press on any of these is no press outside its popup. */
export const controlSlots = ['input', 'chips', 'trigger', 'clear', 'label'] as const;
