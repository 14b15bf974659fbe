import type { StyleSpecification } from 'maplibre-gl';

import { AppConfig } from '../core/config/app-config';

let first: Promise<Response | null> | null = null;

/** Asks for the build's style before anybody knows whether the operator has set another: few have. */
export function expectStyle(): void {
  first = fetch(AppConfig.CV_MAPBOX_STYLE_URL).catch(() => null);
}

export async function loadStyle(url: string): Promise<StyleSpecification> {
  const asked = url === AppConfig.CV_MAPBOX_STYLE_URL ? first : null;
  first = null;
  const answer = (await asked) ?? (await fetch(url));
  if (!answer.ok) throw new Error(`no map style: ${answer.status}`);
  return (await answer.json()) as StyleSpecification;
}
