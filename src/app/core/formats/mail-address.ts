/** Whether a browser would take it in a field for such addresses: a comma for a point is no address. */
export function isMailAddress(text: string): boolean {
  return /^[\w.!#$%&'*+/=?^`{|}~-]+@[\p{L}\d-]+(\.[\p{L}\d-]+)*$/u.test(text);
}
