/**
 * Behind a window of its own the page of the tests would be hidden, and draw one picture a second
 * until all tests are over.
 */
window.open = () => null;

/** Somebody at work has the focus in the window before them. */
window.focus();
