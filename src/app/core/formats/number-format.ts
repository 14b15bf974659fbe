/**
 * Writes numbers the German way. The browser’s first format takes as long as drawing a frame, so none
 * is made before there is something to write.
 */
export function numberFormat(options: Intl.NumberFormatOptions): (value: number) => string {
  let format: Intl.NumberFormat | undefined;
  return (value) => (format ??= new Intl.NumberFormat('de', options)).format(value);
}
