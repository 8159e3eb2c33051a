import type { ComponentType } from 'react';
import { useCloseWithout } from '#src/workspace/dialogs.tsx';
import { usePlace } from '#src/workspace/place.ts';

type ServerDialogProps = { serverId: string; onClose: () => void };

/** A dialog about the open server. It goes when the server does. */
export const aboutServer = <Props extends ServerDialogProps>(Dialog: ComponentType<Props>) =>
  function AboutServer(props: Props) {
    const isOpen = usePlace(({ server }) => server?._id === props.serverId);
    useCloseWithout(isOpen, props.onClose);
    return isOpen && <Dialog {...props} />;
  };
