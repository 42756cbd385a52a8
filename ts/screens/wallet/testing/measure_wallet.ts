/** Measures in the application's window how long the wallet takes to open with a long statement. */
import '../../../../tests/wallet_page';
import { untilPainted } from '../../../ui/testing/until_painted';

declare global {
  interface Window {
    measureWallet: typeof measureWallet;
  }
}

window.measureWallet = measureWallet;

interface Times {
  /** From the click that opens the wallet until the first rows are painted. */
  first: number;
  /**
   * From the click that opens the wallet until the last row is painted, if the list is scrolled to its end at
   * once.
   */
  last: number;
  /** How long it takes to paint the same number of rows as plain HTML, for comparison. */
  plain: number;
}

/** Repeats the measurement `rounds` times, and returns the median of each time in milliseconds. */
async function measureWallet(rows: number, rounds: number): Promise<Times> {
  const press = (name: string) => () =>
    document.querySelector<HTMLElement>(`nav [aria-label="${name}"]`)!.click();
  const place = document.querySelector('main')!.parentElement!;
  const findList = (root: HTMLElement) => root.querySelector('ul')!;
  const plain = document.createElement('div');
  plain.className = place.className;
  const innerHTML = listPlainly(place.cloneNode(true) as HTMLElement);
  const times = { first: [] as number[], last: [] as number[], plain: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    await untilPainted(press('Chat'));
    const first = await untilPainted(press('Wallet'));
    const list = findList(place);
    const scrolled = await untilPainted(() => list.scrollIntoView({ block: 'end' }));
    const painted = performance.now();
    while (list.style.paddingBottom !== '0px') await untilPainted(() => {});
    times.first.push(first);
    times.last.push(first + scrolled + performance.now() - painted);
    await untilPainted(press('Chat'));
    place.style.display = 'none';
    times.plain.push(
      await untilPainted(() => {
        plain.innerHTML = innerHTML;
        place.after(plain);
      }),
    );
    plain.remove();
    place.style.display = '';
  }
  const findMedian = (list: number[]) => list.sort((a, b) => a - b)[Math.floor(rounds / 2)];
  return {
    first: findMedian(times.first),
    last: findMedian(times.last),
    plain: findMedian(times.plain),
  };

  function listPlainly(copy: HTMLElement): string {
    const list = findList(copy);
    const drawn = [...list.children].map(({ outerHTML }) => outerHTML);
    list.removeAttribute('style');
    list.innerHTML = Array.from({ length: rows }, (_, row) => drawn[row % drawn.length]).join('');
    return copy.innerHTML;
  }
}
