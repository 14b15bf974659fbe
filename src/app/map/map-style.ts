import type { StyleSpecification } from 'maplibre-gl';

import { AppConfig } from '../core/config/app-config';

let first: Promise<StyleSpecification | null> | null = null;

/** Asks for the build's style before anybody knows whether the operator has set another: few have. */
export function expectStyle(): void {
  first = ask(AppConfig.CV_MAPBOX_STYLE_URL).catch(() => null);
}

export async function loadStyle(url: string): Promise<StyleSpecification> {
  const asked = url === AppConfig.CV_MAPBOX_STYLE_URL ? first : null;
  first = null;
  return (await asked) ?? ask(url);
}

async function ask(url: string): Promise<StyleSpecification> {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`no map style: ${answer.status}`);
  return (await answer.json()) as StyleSpecification;
}
