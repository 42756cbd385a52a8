export function strToDataTestId(input: string): string {
  return input.replaceAll(' ', '-');
}
