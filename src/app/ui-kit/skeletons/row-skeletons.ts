import { Component } from '@angular/core';

/** Placeholders for the first rows of a list, each with a label and a value. */
@Component({
  selector: 'app-row-skeletons',
  template: '@for (row of rows; track row) {<i></i>}',
  styles: `
    i {
      display: block;
      block-size: 68px;
      border-block-end: 1px solid var(--hairline);
      background:
        linear-gradient(var(--band) 0 0) 0 14px / 30% 14px,
        linear-gradient(var(--band) 0 0) 0 36px / 55% 18px;
      background-repeat: no-repeat;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class RowSkeletonsComponent {
  protected readonly rows = [1, 2, 3, 4];
}
