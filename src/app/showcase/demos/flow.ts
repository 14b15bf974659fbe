import { Location } from '@angular/common';
import { Component, DestroyRef, inject, signal } from '@angular/core';

import { NavService } from '../../core/nav/nav.service';
import { FlowComponent } from '../../ui-kit/flow/flow';
import { FlowContentComponent } from '../../ui-kit/flow/flow-content';
import { FlowService } from '../../ui-kit/flow/flow.service';
import { FormTextInputComponent } from '../../ui-kit/form-text-input/form-text-input';

@Component({
  imports: [FlowComponent, FlowContentComponent, FormTextInputComponent],
  template: `
    <h1 class="page-title" tabindex="-1">Flow</h1>
    <app-flow
      title="Account vervollständigen"
      defaultBackButtonLabel="Zurück"
      defaultNextButtonLabel="Weiter"
    >
      <app-flow-content
        [index]="0"
        title="Persönliche Daten"
        [nextDisabled]="!name()"
        (back)="location.back()"
        (next)="flow.goForwards()"
      >
        <app-form-text-input
          label="Vorname"
          required
          errorText="Bitte gib deinen Vornamen an."
          (valueChange)="name.set($event)"
        />
      </app-flow-content>
      @if (name() !== 'Emil') {
        <app-flow-content
          [index]="1"
          title="Zahlungsmethode"
          (back)="flow.goBackwards()"
          (next)="flow.goForwards()"
        >
          @for (row of rows; track row) {
            <p>{{ row }}. Zahlungsmethode</p>
          }
        </app-flow-content>
      }
      <app-flow-content
        [index]="2"
        title="Führerschein"
        nextButtonLabel="Fertig"
        (back)="flow.goBackwards()"
        (next)="flow.goToIndex(0)"
      >
        Geprüft.
      </app-flow-content>
    </app-flow>
  `,
  host: { class: 'page' },
})
export default class FlowDemo {
  protected readonly location = inject(Location);
  protected readonly flow = inject(FlowService);
  protected readonly name = signal('');
  protected readonly rows = Array.from({ length: 20 }, (_, index) => index + 1);

  constructor() {
    const nav = inject(NavService);
    nav.hideBottomNavBar();
    inject(DestroyRef).onDestroy(() => nav.showBottomNavBar());
  }
}
