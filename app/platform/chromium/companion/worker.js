/**
 * What only an extension may do in a browser. The shell calls these functions over its pipe; no
 * page can reach them.
 */

// Elsewhere a screen has no sound, and the picker would advise to share a tab, which it doesn't offer.
const SOURCES = ['screen', 'window', ...(navigator.userAgent.includes('Windows') ? ['audio'] : [])];

const tell = (word) => globalThis.tellShell?.(JSON.stringify(word));

globalThis.companion = {
  /** Rules of the session only: others would be written to disk, and a token stands in them. */
  async setRules(addRules) {
    const old = await chrome.declarativeNetRequest.getSessionRules();
    const removeRuleIds = old.map((rule) => rule.id);
    await chrome.declarativeNetRequest.updateSessionRules({ removeRuleIds, addRules });
  },

  notify: ({ id, title, message }) =>
    chrome.notifications.create(id, { type: 'basic', iconUrl: 'icon.png', title, message }),

  /** The id that the page captures by, or nothing when the person closes the picker. */
  async pickScreen(pages) {
    const tabs = await chrome.tabs.query({ url: `${pages}/*` });
    const tab = tabs.find((each) => each.active) ?? tabs[0];
    return new Promise((resolve) => {
      chrome.desktopCapture.chooseDesktopMedia(SOURCES, tab, resolve);
    });
  },
};

chrome.notifications.onClicked.addListener((id) => {
  chrome.notifications.clear(id);
  tell({ clicked: id });
});
chrome.notifications.onClosed.addListener((id) => tell({ closed: id }));
chrome.system.display.onDisplayChanged.addListener(async () => {
  const displays = await chrome.system.display.getInfo();
  const areas = displays.map(({ workArea: { left, top, width, height } }) => ({
    x: left,
    y: top,
    width,
    height,
  }));
  tell({ displays: areas });
});

// The shell waits for this word: a worker that is called before its script has run crashes.
console.log('ready');
