/** Whether browsers would accept the text in an email field. Detects typos such as a comma for a dot. */
export function isEmailAddress(text: string): boolean {
  return /^[\w.!#$%&'*+/=?^`{|}~-]+@[\p{L}\d-]+(\.[\p{L}\d-]+)*$/u.test(text);
}
