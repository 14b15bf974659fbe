/** Makes the current field emit its pending input, since tapping a button doesn't blur it on some phones. */
export function commitPendingInput(): void {
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
