import { Component, input, ViewEncapsulation } from '@angular/core';

/**
 * What all labelled fields look like: the label above the native input, a line, and below it the
 * space in which a hint or an error stands without moving the rest of the form.
 */
@Component({
  selector: 'app-form-field',
  template: `
    @if (label(); as label) {
      <label [for]="inputId()" [class.required]="required() === true">{{ label }}</label>
    }
    <div class="form-field-input"><ng-content /></div>
    <div class="form-field-notes">
      <div [id]="inputId() + '-info'"><ng-content select="[info-text-content]" /></div>
      <div [id]="inputId() + '-error'" aria-live="polite" [hidden]="!hasError()">
        <ng-content select="[error-text-content]" />
      </div>
    </div>
  `,
  styleUrl: './form-field.scss',
  // The native input belongs to the field that uses this frame.
  encapsulation: ViewEncapsulation.None,
  host: { '[class.has-errors]': 'hasError()' },
})
export class FormField {
  readonly inputId = input.required<string>();
  readonly label = input<string | null>();
  /** Only `true` is marked; the bare attribute makes a field mandatory without a star. */
  readonly required = input<Required>(false);
  readonly hasError = input(false);
}

export type Required = boolean | '' | undefined;

export function mustBeFilled(required: Required): boolean {
  return required === true || required === '';
}

let fields = 0;

/** Two fields of the same name may stand on one page: a label must find its own. */
export function newInputId(): string {
  return `form-field-${++fields}`;
}
