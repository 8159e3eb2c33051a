/** The few words of Chromium's debugging protocol that this program speaks. */

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen';
export type WindowBounds = {
  left?: number;
  top?: number;
  width?: number;
  height?: number;
  windowState?: WindowState;
};
type TargetInfo = { targetId: string; type: string; url: string; openerId?: string };
type Media = { features: { name: string; value: string }[] };

/** What each command takes, and what it gives back. */
export type Commands = {
  'Browser.close': [void, void];
  'Browser.getWindowForTarget': [
    { targetId: string },
    { windowId: number; bounds: Required<WindowBounds> },
  ];
  'Browser.setWindowBounds': [{ windowId: number; bounds: WindowBounds }, void];
  /** Refuses whatever it doesn't name. Without an origin it speaks of all others. */
  'Browser.grantPermissions': [{ permissions: string[]; origin?: string }, void];
  'Target.setAutoAttach': [
    {
      autoAttach: boolean;
      waitForDebuggerOnStart: boolean;
      flatten: boolean;
      filter: { type: string }[];
    },
    void,
  ];
  'Target.createTarget': [{ url: string; newWindow: boolean }, { targetId: string }];
  'Target.closeTarget': [{ targetId: string }, void];
  'Extensions.loadUnpacked': [{ path: string }, { id: string }];
  'Page.enable': [void, void];
  'Page.addScriptToEvaluateOnNewDocument': [{ source: string }, void];
  'Page.navigate': [{ url: string }, { errorText?: string; loaderId?: string }];
  'Page.reload': [void, void];
  'Page.bringToFront': [void, void];
  'Page.getNavigationHistory': [void, { currentIndex: number; entries: { id: number }[] }];
  'Page.navigateToHistoryEntry': [{ entryId: number }, void];
  'Page.handleJavaScriptDialog': [{ accept: boolean }, void];
  'Runtime.enable': [void, void];
  'Runtime.addBinding': [{ name: string }, void];
  'Runtime.runIfWaitingForDebugger': [void, void];
  'Runtime.evaluate': [
    {
      expression: string;
      contextId?: number;
      awaitPromise?: boolean;
      returnByValue?: boolean;
      userGesture?: boolean;
    },
    { result: { value?: unknown }; exceptionDetails?: { exception?: { description?: string } } },
  ];
  'Fetch.enable': [{ patterns: { resourceType: 'Document' }[] }, void];
  'Fetch.continueRequest': [{ requestId: string }, void];
  'Fetch.failRequest': [{ requestId: string; errorReason: 'Aborted' }, void];
  'Emulation.setEmulatedMedia': [Media, void];
  'Emulation.setDefaultBackgroundColorOverride': [
    { color: { r: number; g: number; b: number; a: number } },
    void,
  ];
};

export type Events = {
  'Target.attachedToTarget': {
    sessionId: string;
    targetInfo: TargetInfo;
    waitingForDebugger: boolean;
  };
  'Target.detachedFromTarget': { sessionId: string };
  'Inspector.targetCrashed': unknown;
  'Page.frameRequestedNavigation': { frameId: string; url: string; disposition: string };
  'Page.frameStartedNavigating': { frameId: string; url: string };
  'Page.frameNavigated': {
    frame: {
      id: string;
      parentId?: string;
      url: string;
      urlFragment?: string;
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
  'Fetch.requestPaused': { requestId: string; frameId: string; request: { url: string } };
};
