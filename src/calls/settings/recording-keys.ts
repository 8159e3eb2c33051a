/** Whether the person is choosing keys: then what they press does nothing else. */
let recording = false;

export const isRecordingKeys = () => recording;

export function setRecordingKeys(on: boolean) {
  recording = on;
}
