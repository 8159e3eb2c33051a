/** What stands above the open screen until the person has dealt with it. */
import type { ReactNode } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Reveal } from '#storybook/src/components/ui/reveal.tsx';

type BarProps = { readonly show: boolean; readonly text: ReactNode; readonly children: ReactNode };

/**
 * The banners below share this look and differ only in their text and buttons. They are taken away
 * by a false show, not left out by whoever draws them, so that Reveal can handle the coming and
 * going. The status role marks it as news that can wait, unlike an alert.
 */
const Bar = ({ show, text, children }: BarProps) => (
  <Reveal show={show} fade={false} role="status">
    <div className="flex min-h-10 select-none flex-wrap items-center justify-center gap-x-3 gap-y-1 rounded-xl bg-mention px-4 py-1.5 text-note">
      <span className="wrap-anywhere min-w-0 text-pretty">{text}</span>
      <span className="flex min-w-0 flex-wrap items-center justify-center gap-1.5">{children}</span>
    </div>
  </Reveal>
);

type GuestBannerProps = {
  readonly show: boolean;
  readonly onCreate: () => void;
  readonly onSignIn: () => void;
};

/**
 * Each button calls its handler through an arrow function, so the handlers get no click event as
 * an argument.
 */
export const GuestBanner = ({ show, onCreate, onSignIn }: GuestBannerProps) => (
  <Bar show={show} text="You're a guest. Create an account to keep your servers.">
    <Button size="sm" onClick={() => onCreate()}>
      Create account
    </Button>
    <Button size="sm" variant="link" onClick={() => onSignIn()}>
      Sign in
    </Button>
  </Bar>
);

type AddEmailBannerProps = { readonly show: boolean; readonly onAdd: () => void };

export const AddEmailBanner = ({ show, onAdd }: AddEmailBannerProps) => (
  <Bar show={show} text="You sign in with an email now. Add yours to keep signing in.">
    <Button size="sm" onClick={() => onAdd()}>
      Add email
    </Button>
  </Bar>
);

type OwnershipOfferBannerProps = {
  /**
   * Undefined means that there is no offer, and the banner is then hidden.
   */
  readonly offer: { readonly from: string; readonly serverName: string } | undefined;
  /**
   * True takes the server, false turns it down. Whatever comes back, such as a promise, isn't
   * waited for here.
   */
  readonly onAnswer: (accept: boolean) => unknown;
};

/**
 * The buttons are built even while the banner is hidden, so the server's name is read with a
 * question mark there; a plain access would throw as soon as the offer is gone.
 */
export const OwnershipOfferBanner = ({ offer, onAnswer }: OwnershipOfferBannerProps) => (
  <Bar
    show={!!offer}
    text={
      offer &&
      `${offer.from} offered you ${offer.serverName}. You'd own it, and its bots would bill your account.`
    }
  >
    <Button
      size="sm"
      data-agent-confirm={`Makes you the owner of ${offer?.serverName}, who pays for its bots`}
      onClick={() => onAnswer(true)}
    >
      Take it
    </Button>
    <Button
      size="sm"
      variant="link"
      data-agent-confirm={`Turns down ${offer?.serverName}`}
      onClick={() => onAnswer(false)}
    >
      No thanks
    </Button>
  </Bar>
);
