import { Reveal } from '#storybook/src/components/ui/reveal.tsx';

/** Stands over the whole frame while the network is down. */
export const ConnectionBanner = ({ show }: { show: boolean }) => (
  <div role="status">
    <Reveal show={show}>
      <p className="flex min-h-8 items-center wrap-anywhere justify-center rounded-md bg-about-you px-3 py-1 text-center font-medium text-note">
        Can't reach Plenora. Trying again…
      </p>
    </Reveal>
  </div>
);
