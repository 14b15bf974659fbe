/**
 * For what a button does with a form: on some phones the tap leaves the focus in a field that has more
 * to tell.
 */
export function finishTyping(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
