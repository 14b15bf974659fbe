/** How far ahead of the machine's time each world begins. */
let ahead = 0;
export const beginAt = (time: Date): void => void (ahead = time.getTime() - Date.now());

/** The platform's own time: it runs with the machine's, shifted, or stands still. */
export class PlatformClock {
  private shift = ahead;
  private standing: number | null = null;

  now(): Date {
    return new Date(this.standing ?? Date.now() + this.shift);
  }

  set(time: Date, running: boolean): void {
    this.shift = time.getTime() - Date.now();
    this.standing = running ? null : time.getTime();
  }

  reset(): void {
    this.shift = ahead;
    this.standing = null;
  }

  get running(): boolean {
    return this.standing === null;
  }
}
