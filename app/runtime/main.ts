/** Brings an app's declarations to life. What starts, and in which order, stands in `start`. */
import type { Platform } from '#app/platform/platform.ts';
import { buildPlenora } from '#app/preload.ts';
import { createAppRouter } from '#app/runtime/app-router.ts';
import { createBridge } from '#app/runtime/bridge.ts';
import { createContext } from '#app/runtime/context.ts';
import type { AppDefinition } from '#app/runtime/index.ts';
import { createLinks } from '#app/runtime/links.ts';
import { pickScreen } from '#app/runtime/screen-picker.ts';

export async function start(platform: Platform, definition: AppDefinition) {
  const { app, pages } = platform;
  const { main, scheme, permissions } = definition;

  // The system's key store would ask for a password at every start from another folder.
  if (app.ownUserData) platform.secrets.switchToStandIn();
  main.beforeReady?.({ app, mode: app.packaged ? 'production' : 'development' });

  const links = createLinks(scheme, async (url) => {
    await windows.open('main');
    main.link?.({ url });
  });
  const first = await app.takeLock(async (commandLine) => {
    // Until then the first window is still to come, and opens by itself.
    if (links.isReady()) await windows.open('main');
    await links.openFirst(commandLine);
  });
  if (!first) return app.exit(0);
  main.locked?.();

  const { context, windows, showTray, ...change } = createContext(platform, definition);
  const routers = {
    app: createAppRouter(platform, context, change),
    ...definition.routers,
  };
  const answer = createBridge(routers, context.stores);
  pages.expose('plenora', buildPlenora);
  pages.onCall((window, path, input) => answer(windows.nameOf(window), path, input));

  app.onOpenUrl(links.open);
  await links.openFirst(app.commandLine);
  app.registerScheme(scheme);
  disposeOnQuit(platform, main.dispose);
  app.onActivate(() => {
    if (!links.isReady()) return;
    main.activate?.();
    if (!context.windows.main) windows.open('main');
  });

  main.beforeDesktop?.(context);

  // What follows needs the desktop.
  await app.ready();
  await pages.serve(definition.pages, { 'Content-Security-Policy': definition.csp });
  pages.onPermission(
    (permission, origin) => permissions.includes(permission) && origin === pages.origin,
  );
  pages.onScreenCapture(async (origin) => {
    if (origin !== pages.origin) return;
    const pick = await pickScreen(platform);
    return pick.status === 'picked' ? pick.source : undefined;
  });
  links.setReady();
  context.menu.refresh();
  main.ready?.(context);
  showTray();
  await windows.open('main');
  await links.openPending();
}

/** Holds the first request to quit back until the app has put its things away. */
function disposeOnQuit({ app, time }: Platform, dispose?: () => void) {
  const release = app.onQuit((request) => {
    release();
    request.hold();
    time.after(0, app.quit);
    dispose?.();
  });
}
