/** Every failure of a call, in a person's words, with at most one way out. */
import { RpcError } from '#realtime/rpc.ts';
import { openVoiceSettings } from '#src/calls/voice-settings-open.ts';
import { toast } from '#storybook/src/lib/toast.ts';

/** Its message is a sentence for the person already. */
export class VoiceError extends Error {
  override name = 'VoiceError';
}

export type VoiceDevice = 'microphone' | 'camera' | 'screen';

export type VoiceProblem = {
  title: string;
  description?: string;
  /** Where the person can do something about it. */
  fix?: 'voice-settings' | 'system-settings';
  device?: VoiceDevice;
};

type System = 'mac' | 'windows' | undefined;

function system(): System {
  if (/mac/i.test(navigator.userAgent)) return 'mac';
  if (/windows/i.test(navigator.userAgent)) return 'windows';
}

const MAC_PRIVACY = 'x-apple.systempreferences:com.apple.preference.security?Privacy_';

/** The system's own pages, where people allow programs to use a device. */
const PRIVACY_PAGES: Record<'mac' | 'windows', Partial<Record<VoiceDevice, string>>> = {
  mac: {
    microphone: `${MAC_PRIVACY}Microphone`,
    camera: `${MAC_PRIVACY}Camera`,
    screen: `${MAC_PRIVACY}ScreenCapture`,
  },
  windows: {
    microphone: 'ms-settings:privacy-microphone',
    camera: 'ms-settings:privacy-webcam',
  },
};

const ALLOWED_UNDER = {
  mac: 'under Privacy & Security in System Settings',
  windows: 'under Privacy & security in Settings',
};

function privacyPage(device: VoiceDevice): string | undefined {
  const here = system();
  return here && PRIVACY_PAGES[here][device];
}

/** The shell hands such a link to the system. */
const openPrivacyPage = (device: VoiceDevice) =>
  void window.open(privacyPage(device), '_blank', 'noopener');

/** Nothing for what isn't an error of a device. */
export function deviceProblem(error: unknown, device: VoiceDevice): VoiceProblem | undefined {
  const what = `your ${device}`;
  switch (error instanceof Error && error.name) {
    case 'NotAllowedError':
    case 'SecurityError': {
      const here = system();
      const where = here ? ALLOWED_UNDER[here] : "in your system's privacy settings";
      return {
        title: `Plenora can't use ${what}`,
        description: `Allow Plenora ${where}, then try again.`,
        device,
        ...(privacyPage(device) && { fix: 'system-settings' }),
      };
    }
    case 'NotFoundError':
    case 'OverconstrainedError':
      if (device === 'screen') return;
      return {
        title: `No ${device} found`,
        description: `Plug one in, or pick another ${device} in Voice settings.`,
        fix: 'voice-settings',
        device,
      };
    case 'NotReadableError':
    case 'AbortError':
      return {
        title: `Your ${device} is busy`,
        description: 'Another app may be using it. Close that app and try again.',
        device,
      };
  }
}

/** `title` stands where the error has no words of its own. */
export function describeVoiceError(
  title: string,
  error: unknown,
  device?: VoiceDevice,
): VoiceProblem {
  const isWorded = error instanceof RpcError || error instanceof VoiceError;
  if (!isWorded) console.error(`[voice] ${title}`, error);
  const ofDevice = device && deviceProblem(error, device);
  if (ofDevice) return ofDevice;
  if (isWorded) return { title: error.message };
  return { title, description: 'Check your connection and try again.' };
}

type Action = { label: string; onClick: () => unknown };

/** What the person can do: put it right, or else try again. */
export function voiceFix(
  { fix, device }: VoiceProblem,
  retry?: () => unknown,
  retryLabel = 'Retry',
): Action | undefined {
  if (fix === 'voice-settings') return { label: 'Voice settings', onClick: openVoiceSettings };
  if (fix === 'system-settings' && device) {
    return { label: 'Open settings', onClick: () => openPrivacyPage(device) };
  }
  return retry && { label: retryLabel, onClick: retry };
}

type ToastOptions = { device?: VoiceDevice; retry?: () => unknown };

export function toastVoiceError(
  title: string,
  error: unknown,
  { device, retry }: ToastOptions = {},
) {
  const problem = describeVoiceError(title, error, device);
  const action = voiceFix(problem, retry);
  toast.error(problem.title, {
    description: problem.description,
    ...(action && { action }),
  });
}

/** The system doesn't let the program see the screen. */
export function toastScreenBlocked() {
  const isMac = system() === 'mac';
  toast.error("Plenora can't see your screen yet", {
    id: 'screen-blocked',
    duration: 12_000,
    description: isMac
      ? 'Turn on Plenora under Screen & System Audio Recording in Privacy & Security, then share again. macOS may ask you to restart Plenora.'
      : "Allow Plenora to record your screen in your system's privacy settings, then share again.",
    ...(privacyPage('screen') && {
      action: { label: 'Open settings', onClick: () => openPrivacyPage('screen') },
    }),
  });
}
