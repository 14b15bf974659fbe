/** A time in epoch milliseconds as the platform writes it: "2024-03-05T14:07:00", on the device's clock. */
export function localDateTime(time: number): string {
  const offset = new Date(time).getTimezoneOffset() * 60_000;
  return new Date(time - offset).toISOString().slice(0, 19);
}
