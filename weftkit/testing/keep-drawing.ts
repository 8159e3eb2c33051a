/**
 * Keeps the page of the tests drawing, since much comes only with its next picture.
 *
 * Behind a window of its own it would be hidden until all tests are over. And after a pause, Chromium
 * without a screen may draw nothing until something is pressed: so there are no pauses.
 */
window.open = () => null;

// A test may hold the page's own.
const nextPicture = window.requestAnimationFrame.bind(window);
const draw = () => void nextPicture(draw);
draw();
