import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';

import { demos } from './demos';

@Component({
  imports: [RouterLink],
  template: `
    <h1 class="page-title" tabindex="-1">Showcase</h1>
    <ul class="rows">
      @for (demo of demos; track demo.name) {
        <li>
          <a class="row" [routerLink]="'/showcase/' + demo.name">{{ demo.name }}</a>
        </li>
      }
    </ul>
  `,
  host: { class: 'page' },
})
export default class Showcase {
  protected readonly demos = demos;
}
