/** What the person is asked before a bot switches it, on and off: in a call, others notice either. */
export const VOICE_ASKS = {
  mic: { on: 'Lets others hear you', off: 'Stops others from hearing you' },
  hearing: { on: 'Lets you and others hear each other', off: 'Stops you from hearing others' },
  camera: { on: 'Turns on your camera', off: 'Turns off your camera' },
  share: { on: 'Shows your screen to others', off: 'Stops showing your screen to others' },
};
