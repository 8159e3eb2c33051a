/**
 * A component that would render its content by itself has to know whether somebody wrote one, also
 * deep inside other components.
 */
import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useLayoutEffect,
  useState,
} from 'react';

/** Counts a content for as long as it's mounted. Gives the release. */
type Register = () => () => void;

const Registration = createContext<Register | undefined>(undefined);

/** Whether a content is placed, and what contents register with, which is offered only if `wanted`. */
export function usePlacedContent(wanted: boolean): [placed: boolean, register?: Register] {
  const [placed, setPlaced] = useState(0);
  const register = useCallback(() => {
    let counted = true;
    setPlaced((count) => count + 1);
    return () => {
      if (counted) setPlaced((count) => count - 1);
      counted = false;
    };
  }, []);
  return [placed > 0, wanted ? register : undefined];
}

/** Offers a registration to the contents among the children; without one, takes the outer one away. */
export function Placed({ register, children }: { register?: Register; children?: ReactNode }) {
  return <Registration value={register}>{children}</Registration>;
}

/** Says that the calling component is a content. */
export function usePlaceContent() {
  const register = useContext(Registration);
  // Before the page is painted, so that nobody sees two contents.
  useLayoutEffect(() => register?.(), [register]);
}
