/** The services that connectors lead to, as far as people know them by their marks. */
import airtable from 'simple-icons/icons/airtable.svg?no-inline';
import asana from 'simple-icons/icons/asana.svg?no-inline';
import atlassian from 'simple-icons/icons/atlassian.svg?no-inline';
import clickup from 'simple-icons/icons/clickup.svg?no-inline';
import cloudflare from 'simple-icons/icons/cloudflare.svg?no-inline';
import discord from 'simple-icons/icons/discord.svg?no-inline';
import dropbox from 'simple-icons/icons/dropbox.svg?no-inline';
import figma from 'simple-icons/icons/figma.svg?no-inline';
import github from 'simple-icons/icons/github.svg?no-inline';
import gitlab from 'simple-icons/icons/gitlab.svg?no-inline';
import google from 'simple-icons/icons/google.svg?no-inline';
import hubspot from 'simple-icons/icons/hubspot.svg?no-inline';
import huggingface from 'simple-icons/icons/huggingface.svg?no-inline';
import intercom from 'simple-icons/icons/intercom.svg?no-inline';
import linear from 'simple-icons/icons/linear.svg?no-inline';
import miro from 'simple-icons/icons/miro.svg?no-inline';
import neon from 'simple-icons/icons/neon.svg?no-inline';
import netlify from 'simple-icons/icons/netlify.svg?no-inline';
import notion from 'simple-icons/icons/notion.svg?no-inline';
import paypal from 'simple-icons/icons/paypal.svg?no-inline';
import posthog from 'simple-icons/icons/posthog.svg?no-inline';
import sentry from 'simple-icons/icons/sentry.svg?no-inline';
import shopify from 'simple-icons/icons/shopify.svg?no-inline';
import square from 'simple-icons/icons/square.svg?no-inline';
import stripe from 'simple-icons/icons/stripe.svg?no-inline';
import supabase from 'simple-icons/icons/supabase.svg?no-inline';
import todoist from 'simple-icons/icons/todoist.svg?no-inline';
import vercel from 'simple-icons/icons/vercel.svg?no-inline';
import webflow from 'simple-icons/icons/webflow.svg?no-inline';
import wix from 'simple-icons/icons/wix.svg?no-inline';
import zapier from 'simple-icons/icons/zapier.svg?no-inline';
import { type Brand, styleOfBrand } from '#storybook/src/lib/brands/brand.ts';

/**
 * Hosts are compared with the hostname of a parsed address, so they stand here in lower case,
 * without scheme, port or leading dot. A host covers those below it, so "google.com" needs no
 * entry for its subdomains, while "googleapis.com" is a domain of its own and must be named. The
 * first entry that fits wins. An entry without a colour, such as Notion's, still has its mark but
 * gets no style; one without ink gets white on its colour.
 */
const SERVICES: readonly (Brand & { readonly hosts: readonly string[] })[] = [
  { hosts: ['airtable.com'], mark: airtable, color: '#18bfff', ink: '#000' },
  { hosts: ['asana.com'], mark: asana, color: '#f06a6a', ink: '#000' },
  { hosts: ['atlassian.com', 'atlassian.net'], mark: atlassian, color: '#0052cc' },
  { hosts: ['clickup.com'], mark: clickup, color: '#7b68ee' },
  { hosts: ['cloudflare.com'], mark: cloudflare, color: '#f38020', ink: '#000' },
  { hosts: ['discord.com'], mark: discord, color: '#5865f2' },
  { hosts: ['dropbox.com'], mark: dropbox, color: '#0061ff' },
  { hosts: ['figma.com'], mark: figma, color: '#f24e1e', ink: '#000' },
  { hosts: ['github.com', 'githubcopilot.com'], mark: github, color: '#181717' },
  { hosts: ['gitlab.com'], mark: gitlab, color: '#fc6d26', ink: '#000' },
  { hosts: ['google.com', 'googleapis.com'], mark: google, color: '#4285f4', ink: '#000' },
  { hosts: ['hubspot.com'], mark: hubspot, color: '#ff7a59', ink: '#000' },
  { hosts: ['huggingface.co', 'hf.co'], mark: huggingface, color: '#ffd21e', ink: '#000' },
  { hosts: ['intercom.com'], mark: intercom, color: '#6afdef', ink: '#000' },
  { hosts: ['linear.app'], mark: linear, color: '#5e6ad2' },
  { hosts: ['miro.com'], mark: miro, color: '#050038' },
  { hosts: ['neon.tech'], mark: neon, color: '#34d59a', ink: '#000' },
  { hosts: ['netlify.com', 'netlify.app'], mark: netlify, color: '#00c7b7', ink: '#000' },
  { hosts: ['notion.com', 'notion.so'], mark: notion },
  { hosts: ['paypal.com'], mark: paypal, color: '#002991' },
  { hosts: ['posthog.com'], mark: posthog },
  { hosts: ['sentry.io', 'sentry.dev'], mark: sentry, color: '#362d59' },
  { hosts: ['shopify.com'], mark: shopify, color: '#7ab55c', ink: '#000' },
  { hosts: ['squareup.com'], mark: square, color: '#3e4348' },
  { hosts: ['stripe.com'], mark: stripe, color: '#635bff' },
  { hosts: ['supabase.com'], mark: supabase, color: '#3fcf8e', ink: '#000' },
  { hosts: ['todoist.com', 'todoist.net'], mark: todoist, color: '#e44332' },
  { hosts: ['vercel.com'], mark: vercel },
  { hosts: ['webflow.com'], mark: webflow, color: '#146ef5' },
  { hosts: ['wix.com'], mark: wix, color: '#0c6efc' },
  { hosts: ['zapier.com'], mark: zapier, color: '#ff4f00', ink: '#000' },
];

/** The service at an address, or at any host below its own; nothing for what is no address. */
export function connectorBrand(url: string) {
  // The URL constructor throws on what it can't parse, so this has to come first. A bare
  // "linear.app" has no scheme and ends here, although its host is in the table.
  if (!URL.canParse(url)) return undefined;
  // The hostname leaves out the port, the path and any user name, so only the host decides: an
  // address at mcp.linear.app with the path /sse gives "mcp.linear.app".
  const { hostname } = new URL(url);
  // The dot before the host keeps the match at a whole part of the name: "mcp.linear.app" ends
  // with ".linear.app" and fits, while "notlinear.app" ends with "linear.app" but not with the
  // dot, and doesn't.
  return SERVICES.find(({ hosts }) =>
    hosts.some((host) => hostname === host || hostname.endsWith(`.${host}`)),
  );
}

/**
 * Undefined has two meanings here: the service isn't known, or it is known but has no colour, as
 * with notion.so. Whoever needs to tell them apart, or wants the mark, has to ask connectorBrand.
 * For linear.app it gives "#5e6ad2" with "#fff" as the ink.
 */
export const connectorBrandStyle = (url: string) => styleOfBrand(connectorBrand(url));
