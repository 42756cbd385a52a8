import { Samples } from '../../../ui/testing/samples';
import { BOXES, STYLES } from '../composers/choices';
import { TextAttachment } from '../text_status/TextAttachment';
import { STORY_BACKGROUNDS } from '../text_status/text_style';

const SAMPLE = 'Ẹ káàárọ̀, good morning! 🇳🇬 The market opens at 7. ';
const LENGTHS = [1, 16, 49, 50, 199, 200, 700];

/** All styles of text statuses, with texts of different lengths. */
export default function TextStatuses() {
  return (
    <>
      {BOXES.map((box, row) => (
        <Samples key={JSON.stringify(box)} title={`Box ${row}`}>
          {STORY_BACKGROUNDS.map((background, index) => (
            <Card
              key={JSON.stringify(background)}
              length={24}
              style={STYLES[index % STYLES.length]}
              look={{ ...background, ...box }}
            />
          ))}
        </Samples>
      ))}
      {STYLES.map(style => (
        <Samples key={style} title={`Style ${style}`}>
          {LENGTHS.map((length, index) => (
            <Card
              key={length}
              length={length}
              style={style}
              look={{ ...STORY_BACKGROUNDS[5], ...BOXES[index % BOXES.length] }}
            />
          ))}
        </Samples>
      ))}
    </>
  );
}

interface CardProps {
  length: number;
  style: number;
  look: object;
}

function Card({ length, style, look }: CardProps) {
  const text = [...new Intl.Segmenter().segment(SAMPLE.repeat(20))]
    .slice(0, length)
    .map(({ segment }) => segment)
    .join('');
  return (
    <div style={{ flexShrink: 0, width: 180, height: 320 }}>
      <TextAttachment status={{ text, textStyle: style, ...look }} />
    </div>
  );
}
