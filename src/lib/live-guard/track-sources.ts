import {
  type OpenSource,
  SOURCE_CLOSED,
  SOURCE_OPEN,
  type StreamSource,
} from '#realtime/event-source.ts';

/** Keeps an eye on every event source that is opened through it. */
export function trackSources(openSource: OpenSource) {
  let sources: StreamSource[] = [];

  return {
    openSource(url: string) {
      const source = openSource(url);
      sources.push(source);
      return source;
    },

    /** Also while a source is still connecting. */
    alive() {
      sources = sources.filter(({ readyState }) => readyState !== SOURCE_CLOSED);
      return sources.length > 0;
    },

    open: () => sources.some(({ readyState }) => readyState === SOURCE_OPEN),
  };
}
