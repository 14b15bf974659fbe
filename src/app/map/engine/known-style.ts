import type { LayerSpecification, StyleSpecification } from 'maplibre-gl';

import { Color, isExpression, styleSpec, validateStyle } from './map-engine';

/** Whether the renderer knows all colours and labels of a style. It loads a style with others, but can't draw it. */
export function canBeDrawn({ layers }: StyleSpecification): boolean {
  const isKnown = ([name, value]: [string, unknown]) => {
    if (name.endsWith('-color')) return typeof value !== 'string' || !!Color.parse(value);
    const isLabel = name === 'text-field' || name === 'icon-image';
    return !isLabel || !Array.isArray(value) || isExpression(value);
  };
  return layers.every(({ layout, paint }) =>
    Object.entries({ ...layout, ...paint }).every(isKnown),
  );
}

/** Leaves out the sources, layers and properties of a style that the renderer doesn't know. */
export function withoutUnknownParts(style: StyleSpecification): StyleSpecification {
  const sources = pick(
    style.sources,
    ({ type }) => `source_${type.replace('-', '_')}` in styleSpec,
  );
  const isKnown = (value: LayerSpecification) =>
    !validateStyle
      .layer({ key: '', value, style: { ...style, sources }, styleSpec })
      .some(({ severity }) => severity === 'error');
  const layers = style.layers.map(withoutUnknownProperties).filter(isKnown);
  // The map is flat, and its terrain might need one of the other sources.
  return { ...style, sources, layers, terrain: undefined };
}

function withoutUnknownProperties(layer: LayerSpecification): LayerSpecification {
  const knownOf = (group: 'layout' | 'paint') => {
    const known = styleSpec[`${group}_${layer.type}`] ?? {};
    const properties: Record<string, unknown> = layer[group] ?? {};
    return pick(properties, (_, name) => name.replace(/-transition$/, '') in known);
  };
  return { ...layer, layout: knownOf('layout'), paint: knownOf('paint') };
}

function pick<T>(
  values: Record<string, T>,
  isPicked: (value: T, name: string) => boolean,
): Record<string, T> {
  return Object.fromEntries(Object.entries(values).filter(([name, one]) => isPicked(one, name)));
}
