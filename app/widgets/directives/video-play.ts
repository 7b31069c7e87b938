import type { ObjectDirective } from 'vue'

let playing: HTMLVideoElement | undefined

function onPlay({ currentTarget }: Event) {
  const video = currentTarget as HTMLVideoElement
  if (playing !== video) playing?.pause()
  playing = video
}

/** Pauses the video that played before when another one starts. */
export const vDomVideoPlay: ObjectDirective<HTMLVideoElement> = {
  mounted: (video) => video.addEventListener('play', onPlay),
  beforeUnmount(video) {
    if (playing === video) playing = undefined
  },
}
