/** What is known of a video, kept with its frame. */
export interface VideoDetails {
  title?: string
  ownerName?: string
  viewerCount?: number
  videoCoverUrl?: string
}

const ENTITIES = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' }
const MARKS = Object.fromEntries(Object.entries(ENTITIES).map(([mark, entity]) => [entity, mark]))

/** The details as the frame's `data-params` carries them: JSON text whose marks are written as entities. */
export const writeDetails = (details: VideoDetails) =>
  JSON.stringify(details).replace(/[&<>"']/g, (mark) => ENTITIES[mark as keyof typeof ENTITIES])

export function readDetails(text: string | null | undefined): VideoDetails {
  try {
    const json = (text || '{}').replace(/&(?:amp|lt|gt|quot|apos);/g, (entity) => MARKS[entity]!)
    return (JSON.parse(json) as VideoDetails | null) ?? {}
  } catch {
    return {}
  }
}
