// Loaded into Angular's build, which has no setting for it: the smallest scripts that areas share come
// as one. On their own each would be a request, thirty of them before the first map.
import * as modules from 'node:module';

const OPTIMIZER = '/@angular/build/src/builders/application/chunk-optimizer.js';
const GROUPS = "groups: [{ name: 'main', tags: ['$initial'] }]";
/** Bytes, before compression: larger ones stay with the areas that need them. */
const SMALL = 2_500;
const WITH_SHARED = `groups: [
  { name: 'main', tags: ['$initial'], priority: 1 },
  { name: 'shared', minShareCount: 2, maxModuleSize: ${SMALL} },
]`;

// Missing in older versions of Node: the build is then as Angular makes it.
modules.registerHooks?.({
  load(url, context, next) {
    const module = next(url, context);
    if (!url.endsWith(OPTIMIZER)) return module;
    const source = String(module.source);
    if (!source.includes(GROUPS)) {
      throw new Error(`Angular groups scripts in another way now: look at tools/merge-chunks.mjs`);
    }
    return { ...module, source: source.replace(GROUPS, () => WITH_SHARED) };
  },
});
