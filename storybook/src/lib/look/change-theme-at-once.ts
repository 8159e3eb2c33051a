/**
 * Colours fade when a state changes. When the theme does, text would be written in the old one on the
 * ground of the new for as long.
 */
export function changeThemeAtOnce() {
  const dark = matchMedia('(prefers-color-scheme: dark)');
  const { classList } = document.documentElement;
  // Whatever has begun to fade is at its end with that.
  const change = () => {
    classList.add('theme-changes');
    requestAnimationFrame(() => requestAnimationFrame(() => classList.remove('theme-changes')));
  };
  dark.addEventListener('change', change);
  return () => dark.removeEventListener('change', change);
}
