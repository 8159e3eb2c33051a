import { defineDialog, dialogOptions } from '#weftkit/core/components/dialog/dialog-primitive.ts';

/** A question that has to be answered before anything else. */
export const alertDialog = defineDialog('alert-dialog', true, dialogOptions);
