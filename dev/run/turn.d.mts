export function inTurn<T>(
  name: string,
  work: (letOthersWaitFor: (pid: number) => void) => Promise<T>,
): Promise<T>
