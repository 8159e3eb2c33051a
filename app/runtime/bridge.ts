/** Answers the procedures that pages call, for the windows that each of them trusts. */
import {
  type BridgeResult,
  Failure,
  type Failures,
  type Router,
  type StoreAccess,
  type WindowName,
} from '#app/runtime/index.ts';

/**
 * Throws rather than returns, so a handler stops where it calls this; the catch below turns the
 * Failure into an answer.
 */
function fail(code: string, data: object): never {
  throw new Failure(code, data);
}

export function createBridge(routers: Record<string, Router>, stores: StoreAccess) {
  // Looks at own properties only: a path such as "app.toString" finds nothing, though every object
  // inherits that name.
  function find(path: string) {
    const [router = '', name = ''] = path.split('.');
    if (!Object.hasOwn(routers, router)) return;
    const routes = routers[router];
    return routes && Object.hasOwn(routes, name) ? routes[name] : undefined;
  }

  return async (
    caller: WindowName | undefined,
    path: string,
    input: unknown,
  ): Promise<BridgeResult<unknown, Failures>> => {
    const procedure = find(path);
    if (!procedure || !caller || !procedure.trust.includes(caller)) {
      throw new Error(`${path} isn't available to this window`);
    }
    // Parsed outside the try, so input that breaks the schema rejects the call. What runs gets the
    // parsed value, with the schema's defaults and transforms applied.
    const checked = procedure.input ? procedure.input.parse(input) : input;
    try {
      const value = await procedure.run({ input: checked, fail, stores });
      return { ok: true, value: value ?? null };
    } catch (error) {
      if (!(error instanceof Failure)) throw error;
      return { ok: false, failure: { code: error.code, data: error.data } };
    }
  };
}
