/**
 * Lets the browser's search find rows that aren't drawn, in lists that want it: its code is loaded for
 * the first of them.
 */
import { afterPaint } from '#weftkit/core/foundation/kernel/styles.ts';
import type {
  attachFindable,
  Findable,
  FindableHost,
} from '#weftkit/core/foundation/lists/findable/findable.ts';

// Nobody searches while the list is flying by, and moving the hidden texts would cost each frame.
const REST_MS = 100;

let loading: Promise<typeof attachFindable> | undefined;

function loadFindable() {
  loading ??= import('#weftkit/core/foundation/lists/findable/findable.ts').then(
    (module) => module.attachFindable,
  );
  // The next list tries again.
  loading.catch(() => {
    loading = undefined;
  });
  return loading;
}

export function createRowSearch() {
  let findable: Findable | undefined;
  let syncing: ReturnType<typeof setTimeout> | undefined;
  let refreshing: ReturnType<typeof setTimeout> | undefined;

  return {
    /** What finds the rows, once it is there. */
    get: () => findable,

    /** Gives the end. */
    attach(host: FindableHost) {
      let attached: Findable | undefined;
      let wanted = true;
      let cancel = () => {};
      loadFindable().then(
        (attach) => {
          if (!wanted) return;
          // The rows themselves show first.
          cancel = afterPaint(() => {
            if (findable) return;
            attached = attach(host, host.scroller);
            findable = attached;
          });
        },
        () => {
          // The list works without.
        },
      );
      return () => {
        wanted = false;
        cancel();
        if (!attached) return;
        clearTimeout(syncing);
        clearTimeout(refreshing);
        refreshing = undefined;
        attached.detach();
        if (findable === attached) findable = undefined;
        attached = undefined;
      };
    },

    /** After other rows were drawn. */
    sync() {
      clearTimeout(syncing);
      if (findable) syncing = setTimeout(() => findable?.sync(), REST_MS);
    },

    /**
     * After rows came, went or changed. It reads the text of every row, which an answer that grows by
     * the word would ask for each time.
     */
    refresh() {
      if (!findable) return;
      refreshing ??= setTimeout(() => {
        refreshing = undefined;
        findable?.refresh();
      }, REST_MS);
    },
  };
}
