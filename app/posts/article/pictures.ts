import { parseField } from '@/core/requests/records'
import { formatArticleImg, resetImgUrlWH } from '@/core/utils/images'

export interface PostPicture {
  resourceUrl: string
  width?: number
  height?: number
  thumb?: string
  /** The address under which a picture is shown that is much higher than wide. */
  long?: string
}

/** An article has up to a hundred pictures, and its videos; a list of thousands would hold the window up. */
export const MOST_MEDIA = 200

const shapeOf = ({ width = 0, height = 0 }: PostPicture) => (width ? height / width : 0)

/** The pictures of a post, with the addresses of their small forms. */
export const readPictures = (imageListJson: string | undefined): PostPicture[] =>
  parseField<PostPicture[]>(imageListJson, [])
    .filter(({ resourceUrl }) => resourceUrl)
    .slice(0, MOST_MEDIA)
    .map((picture) => ({
      ...picture,
      thumb: formatArticleImg(picture.resourceUrl, 220),
      long: shapeOf(picture) > 3 ? formatArticleImg(picture.resourceUrl, 400) : undefined,
    }))

/** A post's only picture, which has more room. */
export const onlyPicture = (picture: PostPicture): PostPicture =>
  shapeOf(picture) < 3 ? { ...picture, thumb: resetImgUrlWH(picture.resourceUrl, 640, 460) } : picture

/** The picture of a comment. */
export function readCommentPicture(resourceUrl: string | undefined): PostPicture | undefined {
  const [picture] = parseField<PostPicture[]>(resourceUrl, [])
  if (!picture?.resourceUrl) return undefined
  return shapeOf(picture) < 3
    ? { ...picture, thumb: resetImgUrlWH(picture.resourceUrl, 320, 230) }
    : { ...picture, long: formatArticleImg(picture.resourceUrl, 200) }
}
