/** Languages as canonical tags, such as "en-US". */

const canonical = new Map<string, string | undefined>();

/**
 * The canonical tag of what systems and pages call a language, also of "de_DE.UTF-8"; nothing for
 * what names none.
 */
export function toLocale(tag: string | null | undefined): string | undefined {
  const name = tag?.split(/[.@]/)[0]?.replaceAll('_', '-');
  if (!name) return undefined;
  if (!canonical.has(name)) canonical.set(name, canonicalOf(name));
  return canonical.get(name);
}

function canonicalOf(name: string) {
  try {
    return Intl.getCanonicalLocales(name)[0];
  } catch {
    // Pages write anything into `lang`.
    return undefined;
  }
}

/** The language a person prefers; nothing outside a browser. */
export function userLocale(): string | undefined {
  if (typeof document === 'undefined') return undefined;
  return toLocale(navigator.languages[0] ?? navigator.language);
}

/** The language of the page around an element, or of the whole page. */
export function pageLocale(element: Element = document.documentElement): string | undefined {
  return toLocale(element.closest('[lang]')?.getAttribute('lang')) ?? userLocale();
}

/** Tells an element's language once, as soon as the element is in the page. */
export function bindPageLocale(element: Element, set: (locale: string | null) => void) {
  const read = () => set(pageLocale(element) ?? null);
  if (element.isConnected) read();
  else queueMicrotask(read);
}

export function localeOf(state: {
  readonly locale?: string | null | undefined;
  readonly pageLocale?: string | null | undefined;
}): string {
  return state.locale || state.pageLocale || 'en-US';
}
