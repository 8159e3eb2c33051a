/** What the shell tells the page to do. */
export type DesktopCommand =
  | {
      type:
        | 'signed-in'
        | 'signed-out'
        | 'toggle-mute'
        | 'toggle-deafen'
        | 'toggle-camera'
        | 'disconnect'
        | 'voice-settings';
    }
  | { type: 'settings'; page: string }
  /** Keys pressed in a menu, for the page to hear as if they were typed. */
  | { type: 'key'; key: string; mod?: boolean; alt?: boolean; shift?: boolean }
  | { type: 'push-to-talk' | 'push-to-mute'; down: boolean }
  /** The page's own: a link that the shell kept for it. */
  | { type: 'navigate'; path: string };
