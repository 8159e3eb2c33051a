/**
 * What only an extension may do in a browser. The shell calls these functions over its pipe; no
 * page can reach them.
 */

// Longer absences are told as this one.
const LONGEST_IDLE_S = 86_400;
// The browser answers for no shorter time.
const SHORTEST_IDLE_S = 15;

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

  /** The browser only says whether the person has been away for a given time. */
  async idleSeconds() {
    const isAway = async (seconds) => (await chrome.idle.queryState(seconds)) !== 'active';
    if (!(await isAway(SHORTEST_IDLE_S))) return 0;
    let away = SHORTEST_IDLE_S;
    let here = LONGEST_IDLE_S;
    while (here - away > 1) {
      const middle = (away + here) >> 1;
      if (await isAway(middle)) away = middle;
      else here = middle;
    }
    return away;
  },

  /** The id that the page captures by, or nothing when the person closes the picker. */
  async pickScreen(pages) {
    const tabs = await chrome.tabs.query({ url: `${pages}/*` });
    const tab = tabs.find((each) => each.active) ?? tabs[0];
    return new Promise((resolve) => {
      chrome.desktopCapture.chooseDesktopMedia(['screen', 'window', 'audio'], tab, resolve);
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
