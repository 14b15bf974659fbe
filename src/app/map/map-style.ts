import type { StyleSpecification } from 'maplibre-gl';

import { AppConfig } from '../core/config/app-config';
import { inTime } from '../core/time/in-time';

/** Milliseconds. Without a style there is no map, nor a word about why. */
const LONGEST_WAIT = 15_000;

let first: Promise<StyleSpecification | null> | null = null;

/** Asks for the build's style before anybody knows whether the operator has set another: few have. */
export function expectStyle(): void {
  first = inTime(ask(AppConfig.CV_MAPBOX_STYLE_URL), LONGEST_WAIT).catch(() => null);
}

export async function loadStyle(url: string): Promise<StyleSpecification> {
  const asked = url === AppConfig.CV_MAPBOX_STYLE_URL ? first : null;
  first = null;
  return (await asked) ?? inTime(ask(url), LONGEST_WAIT);
}

async function ask(url: string): Promise<StyleSpecification> {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`no map style: ${answer.status}`);
  return (await answer.json()) as StyleSpecification;
}
