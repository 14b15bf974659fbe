/** The platform's own time: it runs with the machine's, shifted, or stands still. */
export class PlatformClock {
  private shift = 0;
  private standing: number | null = null;

  now(): Date {
    return new Date(this.standing ?? Date.now() + this.shift);
  }

  set(time: Date, running: boolean): void {
    this.shift = time.getTime() - Date.now();
    this.standing = running ? null : time.getTime();
  }

  reset(): void {
    this.shift = 0;
    this.standing = null;
  }

  get running(): boolean {
    return this.standing === null;
  }
}
