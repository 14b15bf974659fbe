/**
 * For somebody who wants to go on too early: each field of a form says what is wrong with it, and
 * the first of them takes the focus. What is no native field says so by `data-missing`.
 */
export function showMistakes(form: HTMLElement): void {
  const fields = form.querySelectorAll<HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement>(
    'input, select, textarea, button[data-missing]',
  );
  const wrong = [...fields].filter((field) => 'missing' in field.dataset || !field.checkValidity());
  wrong.at(0)?.focus();
}
