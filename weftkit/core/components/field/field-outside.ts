/** What the parts of a field show where there is no field around them. */
export const fieldOutsideState = {
  disabled: false,
  required: false,
  focused: false,
  invalid: false,
  valid: false,
  message: '',
};
