import { Component, inject, signal } from '@angular/core';

import { QrScannerService } from '../../sharing/qr/qr-scanner.service';
import { TitleBar } from '../title-bar';

@Component({
  imports: [TitleBar],
  template: `
    <app-title-bar>Scanner</app-title-bar>
    <p><button type="button" class="button outline" (click)="scan()">QR-Code scannen</button></p>
    <p role="status">{{ result() }}</p>
  `,
  host: { class: 'page' },
})
export default class ScannerDemo {
  private readonly scanner = inject(QrScannerService);
  protected readonly result = signal('');

  protected scan(): void {
    this.scanner.openDialog$().subscribe((vehicle) => this.result.set(vehicle?.name ?? 'Nichts'));
  }
}
