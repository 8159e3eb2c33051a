import { CloudOff } from 'lucide-react';

/** Over what was loaded before the connection went. */
export const OfflineNote = () => (
  <p role="status" className="flex items-center gap-2.5 text-muted-foreground text-note">
    <CloudOff aria-hidden="true" />
    Reconnecting. This is what loaded before.
  </p>
);
