/** Ends a failed step whose failure the user has already seen: logs it and gives nothing. */
export const logged =
  (step: string) =>
  (error: unknown): undefined =>
    void console.error(`${step} fail`, error)
