/** Local date and time as the platform writes them, without a zone. */
export function localText(time: Date): string {
  const shifted = new Date(time.getTime() - time.getTimezoneOffset() * 60_000);
  return shifted.toISOString().slice(0, 19);
}

/** The month's first moment, `months` later. */
export const monthOf = (time: Date, months = 0): Date =>
  new Date(time.getFullYear(), time.getMonth() + months, 1);
