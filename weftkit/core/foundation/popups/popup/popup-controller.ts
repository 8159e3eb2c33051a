import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import type { PopupApi } from '#weftkit/core/foundation/popups/popup/popup-core.ts';

/** Opens and closes a popup from anywhere, once it's given to one. */
export const createPopupController = () => createController<PopupApi>();
