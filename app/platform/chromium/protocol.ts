/** The few words of Chromium's debugging protocol that this program speaks. */

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';
/**
 * All are optional because an order names only what it changes, such as { windowState: 'minimized'
 * }. Chromium refuses a place or size together with a state other than normal, so these go in
 * separate commands.
 */
export type WindowBounds = {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  windowState?: WindowState;
};
export type TargetInfo = {
  /**
   * Also the id of the page's main frame, which is how closeStray tells a page's own navigation
   * from one of its frames.
   */
  targetId: string;
  type: string;
  url: string;
  /** The page that opened it, and the frame in that page. */
  openerId?: string;
  /**
   * Equal to openerId when the opener's main frame opened the window. It differs when a frame
   * inside that page did.
   */
  openerFrameId?: string;
};

/** What each command takes and gives back. */
export type Commands = {
  'Browser.close'(): void;
  'Browser.getWindowForTarget'(target: { targetId: string }): {
    /**
     * Setting the bounds takes this number, not the target's id, so it has to be asked for first.
     */
    windowId: number;
    bounds: Required<WindowBounds>;
  };
  'Browser.setWindowBounds'(window: { windowId: number; bounds: WindowBounds }): void;
  /** Refuses whatever it doesn't name. Without an origin it speaks of all others. */
  'Browser.grantPermissions'(grant: { permissions: string[]; origin?: string }): void;

  'Target.setAutoAttach'(how: {
    autoAttach: boolean;
    /**
     * A new target then stands still until Runtime.runIfWaitingForDebugger is sent to its session,
     * which leaves time to set it up before its first script.
     */
    waitForDebuggerOnStart: boolean;
    /**
     * Sessions share one connection, and each message carries its sessionId.
     */
    flatten: boolean;
    filter: { type: string }[];
  }): void;
  'Target.createTarget'(page: { url: string; newWindow: boolean }): void;
  'Target.closeTarget'(target: { targetId: string }): void;
  'Extensions.loadUnpacked'(extension: { path: string }): { id: string };
  'Extensions.uninstall'(extension: { id: string }): void;

  /** A page is asked, and answers for all workers of its profile. */
  'ServiceWorker.enable'(): void;
  'ServiceWorker.stopAllWorkers'(): void;
  'ServiceWorker.startWorker'(worker: { scopeURL: string }): void;

  'Page.enable'(): void;
  'Page.addScriptToEvaluateOnNewDocument'(script: { source: string }): void;
  /** Without a loader the page only moved within itself. */
  'Page.navigate'(to: { url: string }): { errorText?: string; loaderId?: string };
  'Page.reload'(): void;
  'Page.bringToFront'(): void;
  'Page.getNavigationHistory'(): {
    /**
     * A position in entries. Page.navigateToHistoryEntry wants the entry's id instead.
     */
    currentIndex: number;
    entries: { id: number; url: string }[];
  };
  'Page.navigateToHistoryEntry'(to: { entryId: number }): void;
  'Page.handleJavaScriptDialog'(answer: { accept: boolean }): void;

  'Runtime.enable'(): void;
  'Runtime.addBinding'(binding: { name: string }): void;
  'Runtime.runIfWaitingForDebugger'(): void;
  'Runtime.evaluate'(script: {
    expression: string;
    /**
     * Without it the expression runs in the page's own context.
     */
    contextId?: number;
    awaitPromise?: boolean;
    /**
     * Without it an object comes back as a reference, and value is missing.
     */
    returnByValue?: boolean;
    userGesture?: boolean;
  }): {
    result: { value?: unknown };
    /**
     * A script that throws doesn't fail the command: the answer arrives as usual, with this filled
     * in.
     */
    exceptionDetails?: { exception?: { description?: string } };
  };

  'Fetch.enable'(what: { patterns: { resourceType: 'Document' }[] }): void;
  'Fetch.continueRequest'(request: { requestId: string }): void;
  'Fetch.failRequest'(request: { requestId: string; errorReason: 'Aborted' }): void;

  'Emulation.getScreenInfos'(): {
    screenInfos: { availLeft: number; availTop: number; availWidth: number; availHeight: number }[];
  };
  'Emulation.setEmulatedMedia'(media: { features: { name: string; value: string }[] }): void;
  'Emulation.setDefaultBackgroundColorOverride'(background: {
    color: { r: number; g: number; b: number; a: number };
  }): void;
};

/**
 * Pairs an event's name with what its listener is handed. Where that is unknown, only the fact
 * that it happened counts.
 */
export type Events = {
  'Target.attachedToTarget': {
    sessionId: string;
    targetInfo: TargetInfo;
    waitingForDebugger: boolean;
  };
  'Target.detachedFromTarget': { sessionId: string };
  /** A worker that is stopped counts as crashed. */
  'Inspector.targetCrashed': unknown;
  'Inspector.targetReloadedAfterCrash': unknown;
  'Page.frameRequestedNavigation': { frameId: string; url: string; disposition: string };
  'Page.frameStartedNavigating': { frameId: string; url: string };
  'Page.frameNavigated': {
    frame: {
      id: string;
      /**
       * Missing for the main frame.
       */
      parentId?: string;
      url: string;
      urlFragment?: string;
      /**
       * The address that couldn't be loaded, when Chromium shows its error page instead.
       */
      unreachableUrl?: string;
    };
  };
  'Page.navigatedWithinDocument': { frameId: string; url: string };
  'Page.loadEventFired': unknown;
  'Page.windowOpen': { url: string };
  'Page.javascriptDialogOpening': { type: string; hasBrowserHandler: boolean };
  'Runtime.executionContextCreated': {
    context: { id: number; origin: string; auxData: { isDefault?: boolean; frameId?: string } };
  };
  'Runtime.executionContextsCleared': unknown;
  'Runtime.consoleAPICalled': unknown;
  'Runtime.bindingCalled': { name: string; payload: string; executionContextId: number };
  'Fetch.requestPaused': {
    /**
     * The request stays held until Fetch.continueRequest or Fetch.failRequest names this id.
     */
    requestId: string;
    frameId: string;
    request: { url: string; urlFragment?: string };
  };
};
