/** The poses of the bird; before the first click it has none. */
const POSES = ['', 'ani-start', 'ani-to', 'ani-to2', 'ani-to3', 'ani-end']
const LAST = POSES.length - 1
const POSE_TIME = 500
const LAST_POSE_TIME = 2000

/** Each click leads the bird on to its next pose, until it is left alone for a moment. */
export function wakeBird(bird: Element): void {
  let stage = 0
  let reset: ReturnType<typeof setTimeout> | undefined

  function take(next: number) {
    if (POSES[stage]) bird.classList.remove(POSES[stage]!)
    stage = next
    if (POSES[stage]) bird.classList.add(POSES[stage]!)
  }

  bird.addEventListener('click', () => {
    clearTimeout(reset)
    take(Math.min(stage + 1, LAST))
    reset = setTimeout(() => take(0), stage === LAST ? LAST_POSE_TIME : POSE_TIME)
  })
}
